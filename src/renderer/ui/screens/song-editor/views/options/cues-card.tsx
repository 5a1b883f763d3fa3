/*
 * Switches the click and the spoken cues on or off for the preview. The switches are kept in this
 * card and passed to the preview on each change; the edit isn't touched.
 */
import { useState } from 'react';
import { SwitchField } from '../../../../kit/panel/panel';
import { useSpell } from '../../../../window/spelling/spelling';
import { useEditor } from '../editor-context';
import { OptionCard } from './option-card';

/**
 * The keys are the field names of the audition state, and "as const" keeps them literal so that
 * they can index it.
 */
const SWITCHES = [
  { key: 'click', label: 'Click' },
  { key: 'calls', label: 'Cues' },
] as const;

/** What the musicians hear beside the song, let into the preview. It isn't stored. */
export function CuesCard() {
  const { preview } = useEditor();
  // Starts with both off on each mount and isn't read back from the preview, so the card has to
  // stay mounted to keep showing what was switched on.
  const [audition, setAudition] = useState({ click: false, calls: false });
  const spell = useSpell();
  const { click, calls } = audition;
  const heard = click && calls ? 'Click and cues on' : click ? 'Click on' : calls ? 'Cues on' : 'Off';
  return (
    <OptionCard icon="headphones" title="Clicks & Cues" subtitle={spell(heard)}>
      {SWITCHES.map(({ key, label }) => (
        <SwitchField
          key={key}
          label={label}
          checked={audition[key]}
          onChange={(isOn) => {
            // Built once for both calls, because audition keeps its old value until the next
            // render. With the click on, switching on the cues sends { click: true, calls: true }.
            const next = { ...audition, [key]: isOn };
            setAudition(next);
            preview.setCueAudition(next);
          }}
        />
      ))}
      <p className="qx-detail">
        {spell(
          'Preview only: while switched on, you hear them through your main speakers in this editor, and nowhere else.',
        )}
      </p>
    </OptionCard>
  );
}
