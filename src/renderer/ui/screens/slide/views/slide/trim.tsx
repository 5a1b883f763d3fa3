/*
 * Edits the start and end of the part that plays. Typed text goes into the form as it stands, and
 * it is settled into a proper time only when the field is done. Settling goes through `forms`,
 * whose `trimWarnings` store holds the warnings by slide id, while the hint about the end is
 * worked out here from the form and the file's length.
 */
import { useId } from 'react';
import { useStore } from 'zustand';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { TimeField } from '../../../../kit/controls/time-field';
import { PanelSection, SwitchField } from '../../../../kit/panel/panel';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { settledTrim, trimEndHint } from '../../facts/form/trim';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from './open-slide';
import './trim.css';

/** The part of a file that plays. */
export function Trim() {
  const { row, form, change } = useOpenSlide();
  // The key remounts the fields when another slide is opened, so that nothing a time field holds
  // for itself carries over to the next slide.
  return (
    <PanelSection title="Trim">
      <SwitchField
        label="Trim playback range"
        checked={form.trimEnabled}
        onChange={(trimEnabled) => change({ trimEnabled })}
      />
      {form.trimEnabled && <TrimFields key={row.id} />}
    </PanelSection>
  );
}

/**
 * `as const` keeps the modes as literal types, so that `change` can take them as a `trimEndMode`.
 */
const END_MODES = [
  { mode: 'at', label: 'End at' },
  { mode: 'from_end', label: 'From end' },
] as const;

function TrimFields() {
  const { row, form, change } = useOpenSlide();
  const { forms } = useSlideStore();
  // Selects this slide's entry alone, so a warning about another slide doesn't redraw these
  // fields.
  const warning = useStore(forms.trimWarnings, (warnings) => warnings[row.id]);
  const spell = useSpell();
  const hint = trimEndHint(form, row.duration_seconds);
  // "From end" is disabled when the length is null or 0, as a point counted back from the end
  // needs a known length. "End at" stays open in either case.
  return (
    <>
      <div className="qx-trim">
        <TrimField field="startTime" label="Start" placeholder="0:00" />
        <TrimField field="endTime" label="End" placeholder="Full" />
        <TabPills fill ariaLabel={spell('End mode')}>
          {END_MODES.map(({ mode, label }) => (
            <TabPill
              key={mode}
              active={mode === form.trimEndMode}
              ariaPressed={mode === form.trimEndMode}
              disabled={mode === 'from_end' && !row.duration_seconds}
              onClick={() => change({ trimEndMode: mode })}
            >
              <Spell>{label}</Spell>
            </TabPill>
          ))}
        </TabPills>
      </div>
      {hint && (
        <p className="qx-note">
          <Spell>{hint}</Spell>
        </p>
      )}
      {warning && (
        <p className="qx-note qx-tone-warning" role="status">
          <Spell>{warning}</Spell>
        </p>
      )}
    </>
  );
}

function TrimField({
  field,
  label,
  placeholder,
}: {
  /**
   * Names the form key, so one component reads and writes either time through `form[field]`.
   */
  readonly field: 'startTime' | 'endTime';
  readonly label: string;
  readonly placeholder: string;
}) {
  const { row, form, change } = useOpenSlide();
  const { forms } = useSlideStore();
  const id = useId();
  const spell = useSpell();
  // `canonicalise` puts the text into a copy of the form, settles the whole trim and takes back
  // this field alone, so the other time and the end mode are taken into account. The form itself
  // changes through `onTyped`, and `settleTrim` follows once the field is done.
  return (
    <div>
      <label htmlFor={id}>
        <Spell>{label}</Spell>
      </label>
      <TimeField
        id={id}
        className="form-control"
        inputMode="numeric"
        placeholder={spell(placeholder)}
        value={form[field]}
        canonicalise={(text) => settledTrim({ ...form, [field]: text }, row)[field]}
        onTyped={(text) => change({ [field]: text })}
        onSettled={() => forms.settleTrim(row.id)}
      />
    </div>
  );
}
