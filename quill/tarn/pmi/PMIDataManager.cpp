#include <quill/tarn/pmi/PMIDataManager.h>

#include <quill/tarn/base/text/UCS2Converter.h>

int PMIDataManager::_translatingPMIGeneric = -1;
bool PMIDataManager::writeNewMasterNotationFormat = false;
Jt::SharedPtr<Jt::UCS2Converter> PMIDataManager::s_pUCS2Converter = new Jt::UCS2ConvUTF8;
