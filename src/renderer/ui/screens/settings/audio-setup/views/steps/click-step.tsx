/*
 * The step for what the band hears: where the click plays, how loud it is, and the count-in. The
 * rig's layout decides the first two: 'interface' gets both, 'standard' neither, and others only
 * the level. The count-in goes by the map instead: with no monitor output, a note takes its place.
 * Outputs and level are saved in the device's rig, the count-in for the whole computer.
 */
import { useState } from 'react';
import { COUNT_INS } from '../../../../../../../shared/settings/count-in';
import { PillChoice } from '../../../../../kit/controls/choices/tab-pills';
import { Spell } from '../../../../../window/spelling/spelling';
import { Level } from '../../../views/page/level';
import { SettingRow } from '../../../views/page/page';
import { MONITOR_MENU } from '../../facts/choices';
import { AUDIO_SETUP_COPY, COUNT_IN_TITLE } from '../../facts/copy';
import { OutputSelect } from '../output-select';
import type { Setup } from '../setup';
import { Step } from './step';

/**
 * The pills follow the order of `COUNT_INS`, and each value needs a title in `COUNT_IN_TITLE`.
 */
const COUNT_IN_OPTIONS = COUNT_INS.map((value) => ({ value, label: COUNT_IN_TITLE[value] }));
const COUNT_IN = 'Count the band in';

/** The level and the count-in are heard at once, or by the next song: they change while one plays, too. */
export function ClickStep({ setup }: { readonly setup: Setup }) {
  const { store, rig, map, sound } = setup;
  return (
    <Step number={2} title="Click and count-in for the band">
      {rig.layout === 'interface' && (
        <OutputSelect
          setup={setup}
          menu={MONITOR_MENU}
          label="Band's in-ears"
          description="The outputs your in-ear system or monitor desk is plugged into."
        />
      )}
      {rig.layout !== 'standard' && <MonitorLevel setup={setup} />}
      {map.monitor === null && (
        <p>
          <Spell>{AUDIO_SETUP_COPY.noClickNoCountIn}</Spell>
        </p>
      )}
      {map.monitor !== null && sound.countIn !== undefined && (
        <SettingRow
          label={COUNT_IN}
          description="Before each song the band hears the count on the click, then comes in together."
        >
          <PillChoice
            name="count-in"
            label={COUNT_IN}
            options={COUNT_IN_OPTIONS}
            value={sound.countIn}
            onSelect={(countIn) => void store.choose('countIn', countIn)}
          />
        </SettingRow>
      )}
    </Step>
  );
}

/** Stored once the hand is off it: every rig goes on to both windows. */
function MonitorLevel({ setup: { store, rig } }: { readonly setup: Setup }) {
  // Null when no change is pending, and the slider then shows the rig's level. Otherwise it holds
  // the position reached so far, which nothing outside this component knows yet.
  const [dragged, setDragged] = useState<number | null>(null);
  const label = 'How loud the click is';

  // Letting go and then leaving the slider calls this twice. The first call clears `dragged`, so
  // the second stores nothing; a level back where it began isn't stored either.
  function settle() {
    if (dragged !== null && dragged !== rig.monitorLevel) void store.changeRig({ monitorLevel: dragged });
    // The slider doesn't jump back here: `changeRig` puts the new level into the store's rig at
    // once, before it is saved.
    setDragged(null);
  }

  return (
    <SettingRow label={label}>
      <Level
        label={label}
        value={dragged ?? rig.monitorLevel}
        onChange={({ currentTarget }) => setDragged(currentTarget.valueAsNumber)}
        onPointerUp={settle}
        onKeyUp={settle}
        onBlur={settle}
      />
    </SettingRow>
  );
}
