/*
 * Keeps texts and their host polylines in parallel slots and avoids shifting them at each removal:
 * the slot is emptied and marked as dropped in _liveTexts. Callers' indexes count live texts, and
 * placeOfText turns them into slots.
 */
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <utility>

using Impl = _VorPMIGenericImpl;

int Impl::numTexts() const {
    return _liveTexts ? _liveTexts->before(_liveTexts->size()) : int(_record.texts.size());
}

// An entry's arrays stay where they are while other entries come and go.
PMITextPolylines& Impl::strokesForHost(int index) {
    _strokesForHost.resize(_record.texts.size());
    return _strokesForHost[placeOfText(index)];
}

Prim2dTextData& Impl::addText() {
    // The slot marks must grow with the texts to stay parallel.
    if (_liveTexts) _liveTexts->append();
    return _record.texts.emplace_back();
}

void Impl::removeText(int index) {
    if (!_liveTexts) {
        _liveTexts = std::make_unique<quill::LiveSlots>();
        _liveTexts->reset(_record.texts.size());
    }
    const std::size_t place = placeOfText(index);
    _record.texts[place] = {};
    if (place < _strokesForHost.size()) _strokesForHost[place] = {};
    _liveTexts->drop(place);
    // With 10 slots, the fifth removal leaves 5 live texts and closes the gaps.
    if (std::size_t(numTexts()) <= _record.texts.size() / 2) closeGapsBetweenTexts();
}

void Impl::closeGapsBetweenTexts() {
    const auto count = std::size_t(numTexts());
    _strokesForHost.resize(_record.texts.size());
    // A live text only moves down, in rising order, so none is overwritten before it has moved.
    for (std::size_t i = 0; i < count; ++i)
        if (const std::size_t place = placeOfText(int(i)); place > i) {
            _record.texts[i] = std::move(_record.texts[place]);
            _strokesForHost[i] = std::move(_strokesForHost[place]);
        }
    _record.texts.resize(count);
    _strokesForHost.resize(count);
    _liveTexts.reset();
}
