/*
 * Lets the main mix of multitrack songs and single groups of instruments go to outputs of their
 * own. The rig holds what was chosen, and the selects show that; the map holds what comes of it on
 * this device, and the words around them are taken from there. Both kinds of choice are saved
 * through `store.changeRig`.
 */
import { useId, useState } from 'react';
import { Icon } from '../../../../../kit/controls/icon';
import { Spell, useSpell } from '../../../../../window/spelling/spelling';
import { hasDesk, ownVocals, SONG_MAIN_MENU, sendChoices, withSend } from '../../facts/choices';
import { AUDIO_SETUP_COPY, routingScope, SEND_GROUPS } from '../../facts/copy';
import { OutputSelect } from '../output-select';
import type { Setup } from '../setup';
import { Step } from './step';

/** The parts of a multitrack song that have outputs of their own. */
export function DeskStep({ setup }: { readonly setup: Setup }) {
  const { rig, map, device } = setup;
  if (!hasDesk(rig, device.outputs)) return null;
  // The click step is always 2, so this one is 3, or 4 where `ownVocals` holds for the rig and
  // device.
  return (
    <Step number={ownVocals(rig, device.outputs) ? 4 : 3} title="Multitrack songs on the sound desk">
      <p>
        <Spell>{AUDIO_SETUP_COPY.routingOptional}</Spell>
      </p>
      <p className="qx-note qx-tone-warning">
        <Icon name="triangle-exclamation" />
        <Spell>{routingScope(map.main)}</Spell>
      </p>
      <OutputSelect
        setup={setup}
        menu={SONG_MAIN_MENU}
        label="Songs' main mix"
        description="Every part of a song that has no output of its own."
      />
      <Sends setup={setup} />
    </Step>
  );
}

function Sends({ setup }: { readonly setup: Setup }) {
  // Unfolded at first if the rig already sends something. This is looked at only when the
  // component mounts, so later changes to the rig neither open nor close it.
  const [isOpen, setIsOpen] = useState(() => Object.keys(setup.rig.sends).length > 0);
  const id = useId();
  // Counted in the map, not in the rig, so it tells what is routed on this device.
  const sent = Object.keys(setup.map.sends).length;
  return (
    <>
      <button
        type="button"
        className="qx-fold"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setIsOpen(!isOpen)}
      >
        <span>
          <Spell>Choose instruments</Spell>
        </span>
        <span className="qx-detail">
          <Spell>{sent === 0 ? 'None sent' : `${sent} sent`}</Spell>
        </span>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} />
      </button>
      <div className="qx-sends" id={id} hidden={!isOpen}>
        {SEND_GROUPS.map((group) => (
          <Send key={group.id} setup={setup} {...group} />
        ))}
      </div>
    </>
  );
}

function Send({
  setup: { store, rig, map, device, isHeld },
  id,
  title,
}: {
  readonly setup: Setup;
  readonly id: string;
  readonly title: string;
}) {
  const spell = useSpell();
  // Null stands for a group without an output of its own.
  const chosen = rig.sends[id] ?? null;
  const offered = sendChoices(id, rig, device.outputs);
  // What the device lacks stands there, too.
  const choices = [null, ...offered, ...(chosen !== null && !offered.includes(chosen) ? [chosen] : [])];
  // Names where the group plays if it isn't sent: vocals follow the vocals output when the map has
  // one, and everything else stays in the main mix.
  const unsent = id === 'vocals' && map.vocals !== null ? `Vocals output (${map.vocals})` : 'Main mix';
  return (
    <label>
      {spell(title)}
      <select
        className="form-select"
        aria-label={spell(`Send ${title} to`)}
        disabled={isHeld}
        value={chosen ?? ''}
        onChange={({ currentTarget }) => {
          // With the choices null, 3, 4 and a stored 7 that the device lacks, index 0 gives null,
          // which ends the send, and index 3 gives 7. No selection at all counts as null, too.
          const output = choices[currentTarget.selectedIndex] ?? null;
          // A change replaces whole fields of the rig, so `sends` must carry the other groups
          // along; that is why it is built from the present rig.
          void store.changeRig({ sends: withSend(rig, id, output).sends });
        }}
      >
        {choices.map((output) => (
          <option key={output} value={output ?? ''}>
            {spell(output === null ? unsent : `Output ${output}`)}
          </option>
        ))}
      </select>
    </label>
  );
}
