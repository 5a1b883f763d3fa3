/*
 * Edits how a slideshow runs: the time for each slide, the crossfade, what happens at the end, and
 * the title. Fields show the form, which holds what was typed, while `settings` supplies the
 * values in force as placeholders and as a fallback. Edits go out through `change`, one field at a
 * time.
 */
import { useId } from 'react';
import { SLIDESHOW_END_COPY } from '../../../../../../shared/customer-copy/running-order';
import { slideshowTotalSeconds } from '../../../../../../shared/playlists/editor/slideshow-length';
import { SLIDESHOW_END_MODES } from '../../../../../../shared/slides/slideshow/healed-settings';
import { clockTime } from '../../../../../../shared/words/clock-time';
import { RadioCard, RadioCardList } from '../../../../kit/controls/choices/radio-cards';
import { TimeField } from '../../../../kit/controls/time-field';
import { NumberOption } from '../../../../kit/panel/number-option';
import { PanelSection } from '../../../../kit/panel/panel';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { EACH_SEC, SLIDE_CROSSFADE_SEC } from '../../facts/slideshow/slideshow-form';
import { useSlideshowTitle } from './head';
import { useOpenSlideshow } from './open-slideshow';

/** How one slide of the slideshow gives way to the next. */
export function Rotation() {
  const { form, settings, change } = useOpenSlideshow();
  // The placeholders are the values in `settings`: with `each_seconds` at 8, an empty field shows
  // 8. In the crossfade field `step` comes after the spread, so half seconds win over any step set
  // there.
  return (
    <PanelSection title="Slideshow settings">
      <NumberOption
        label="Each slide shows for (seconds)"
        help="Videos always play their full length"
        {...EACH_SEC}
        placeholder={String(settings.each_seconds)}
        value={form.eachSeconds}
        onChange={(eachSeconds) => change({ eachSeconds })}
      />
      <NumberOption
        label="Crossfade (seconds)"
        help="0 cuts straight to the next slide"
        {...SLIDE_CROSSFADE_SEC}
        step={0.5}
        placeholder={String(settings.crossfade_seconds)}
        value={form.crossfade}
        onChange={(crossfade) => change({ crossfade })}
      />
    </PanelSection>
  );
}

export function Finish() {
  const { form, settings, change } = useOpenSlideshow();
  const spell = useSpell();
  // Made on every render although the time field is only sometimes drawn, because hooks can't be
  // called conditionally.
  const totalId = useId();
  // The total time is drawn only for the 'timed' ending. Its text is turned into seconds, with
  // `settings.total_seconds` passed along beside it, and written back as a clock time. Typing and
  // settling both write `totalTime`, so the form ends up with the settled text.
  return (
    <PanelSection title="When finished">
      <RadioCardList ariaLabel={spell('When finished')}>
        {SLIDESHOW_END_MODES.map((mode) => (
          <RadioCard
            key={mode}
            {...SLIDESHOW_END_COPY[mode]}
            active={mode === form.endMode}
            onClick={() => change({ endMode: mode })}
          />
        ))}
      </RadioCardList>
      {form.endMode === 'timed' && (
        <label className="qx-option" htmlFor={totalId}>
          <span>
            <Spell>Total time</Spell>
          </span>
          <TimeField
            id={totalId}
            className="form-control"
            inputMode="numeric"
            placeholder="5:00"
            value={form.totalTime}
            canonicalise={(typed) => clockTime(slideshowTotalSeconds(typed, settings.total_seconds))}
            onTyped={(totalTime) => change({ totalTime })}
            onSettled={(totalTime) => change({ totalTime })}
          />
        </label>
      )}
    </PanelSection>
  );
}

export function TitleSection() {
  const { form, change, isEntry } = useOpenSlideshow();
  const spell = useSpell();
  const id = useId();
  // Null stands for "no title of its own", so this is the name the slideshow goes by if the field
  // is left empty, even while a title is typed in.
  const otherwise = useSlideshowTitle(null);
  const name = 'copy' in otherwise ? spell(otherwise.copy) : otherwise.name;
  // That name is the placeholder only for an entry; otherwise the plain word is shown. The browser
  // stops typing at 120 characters.
  return (
    <PanelSection title="Title (optional)" titleFor={id}>
      <input
        id={id}
        className="form-control"
        maxLength={120}
        placeholder={isEntry ? name : spell('Slideshow')}
        value={form.title}
        onChange={({ currentTarget }) => change({ title: currentTarget.value })}
      />
    </PanelSection>
  );
}
