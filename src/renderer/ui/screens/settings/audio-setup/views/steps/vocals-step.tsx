/*
 * Offers vocals on their own output or together with the band, in one of two forms. While
 * `map.splitTrackAsRecorded` is set it asks a question with two buttons; otherwise it shows a pair
 * of pills with the present choice. Both forms answer through the same call to the store.
 */
import { Button } from '../../../../../kit/controls/button';
import { PillChoice } from '../../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../../kit/controls/icon';
import { Spell } from '../../../../../window/spelling/spelling';
import { SettingRow } from '../../../views/page/page';
import { hasDesk, ownVocals } from '../../facts/choices';
import { AUDIO_SETUP_COPY } from '../../facts/copy';
import type { Setup } from '../setup';
import { Step } from './step';

/** Whether recorded vocals have their own channel on the sound desk; only where there is an output to give them. */
export function VocalsStep({ setup }: { readonly setup: Setup }) {
  const { store, rig, map, device, isHeld } = setup;
  // Holds the two outputs that the words below quote, `own.main` and `own.vocals`. When the rig
  // and the device leave no such pair, the whole step is left out.
  const own = ownVocals(rig, device.outputs);
  if (!own) return null;
  // 'main' is passed on as an answer of its own, although the pills also show 'main' for a rig
  // that has no `vocals` yet.
  const choose = (vocals: 'own' | 'main') => void store.changeRig({ vocals });
  // Fits in before the full stop of the description: multitrack songs are an exception to
  // "everything else" only where the rig has a desk.
  const unless = hasDesk(rig, device.outputs) ? ', unless you move multitrack songs below' : '';
  return (
    <Step number={3} title="Singers' vocals">
      {map.splitTrackAsRecorded ? (
        <div className="qx-warning-box qx-offer">
          <Icon name="circle-question" />
          <div className="qx-row-words">
            <div>
              <Spell>{AUDIO_SETUP_COPY.vocalsQuestion}</Spell>
            </div>
            <div>
              <Spell>{AUDIO_SETUP_COPY.vocalsExplainer}</Spell>
            </div>
            <span className="qx-actions">
              <Button variant="warning" size="sm" disabled={isHeld} onClick={() => choose('own')}>
                <Spell>{`Yes, give them output ${own.vocals}`}</Spell>
              </Button>
              <Button variant="ghost" size="sm" disabled={isHeld} onClick={() => choose('main')}>
                <Spell>No, keep them with the band</Spell>
              </Button>
            </span>
          </div>
        </div>
      ) : (
        <SettingRow
          label="Vocals"
          description={`Recorded vocals, and a song's vocal parts, can have their own channel on the sound desk. Then everything else plays on output ${own.main}${unless}.`}
        >
          <PillChoice
            name="vocals"
            label="Vocals"
            options={[
              { value: 'main', label: 'With the band' },
              { value: 'own', label: `Own channel (output ${own.vocals})` },
            ]}
            value={rig.vocals ?? 'main'}
            disabled={isHeld}
            onSelect={choose}
          />
        </SettingRow>
      )}
    </Step>
  );
}
