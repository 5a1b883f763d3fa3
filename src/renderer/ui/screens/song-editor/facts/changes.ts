import { mixOf } from '../../../../../shared/songs/mix/mixer/heard-mix';
import type { ArrangementContent } from '../../../../../shared/songs/slide/song-slot';
import { canonicalJson } from '../../../../../shared/values/json';

/** Whether a Save would store anything new: a fader that was put back has changed nothing. */
export const hasChanges = (edit: ArrangementContent, opened: ArrangementContent): boolean =>
  comparable(edit) !== comparable(opened);

const comparable = ({ arrangement, ...content }: ArrangementContent): string =>
  canonicalJson({
    ...content,
    items: arrangement.items,
    fullMixer: arrangement.fullMixer,
    mix: mixOf(arrangement),
  });
