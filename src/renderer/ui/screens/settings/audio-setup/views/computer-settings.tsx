/*
 * Offers the two choices that belong to the computer and not to a device's rig: mono or stereo
 * speakers, and extra buffering. Each goes to `store.choose`, and a row appears only once its
 * value has been read. For a device with a rig, the speakers row also depends on where the map
 * sends sound.
 */
import { PillChoice } from '../../../../kit/controls/choices/tab-pills';
import { useSpell } from '../../../../window/spelling/spelling';
import { SettingRow } from '../../views/page/page';
import { offersMono } from '../facts/choices';
import { hasRig } from '../state/rigs';
import type { Setup } from './setup';

/**
 * `as const` keeps the values as literals, so that a chosen pill fits the type that `choose`
 * expects.
 */
const SPEAKERS = [
  { value: 'stereo', label: 'Stereo' },
  { value: 'mono', label: 'Mono' },
] as const;
/**
 * Pills carry words while the setting is a boolean: true shows as 'on', and choosing 'off' stores
 * false.
 */
const BUFFERING = [
  { value: 'off', label: 'Off' },
  { value: 'on', label: 'On' },
] as const;

/** What counts for every device. */
export function ComputerSettings({ setup }: { readonly setup: Setup }) {
  // `sound` starts out empty, so either value may be undefined. Buffering is compared with
  // undefined and not tested for truth, because false is a real setting that must show as Off.
  const { store, map, device, sound, sessionOpen } = setup;
  const spell = useSpell();
  const { speakers, extraBuffering } = sound;
  return (
    <section className="qx-step" aria-label={spell('Speakers')}>
      {speakers && (!hasRig(device) || offersMono(map)) && (
        <SettingRow
          label="Speakers"
          description="Choose Mono if your speakers are a single channel. This applies to every device."
        >
          <PillChoice
            name="speakers"
            label="Speakers"
            options={SPEAKERS}
            value={speakers}
            onSelect={(chosen) => void store.choose('speakers', chosen)}
          />
        </SettingRow>
      )}
      {extraBuffering !== undefined && (
        <SettingRow
          label="Extra audio buffering"
          description={
            sessionOpen
              ? 'Stop playback to change this.'
              : 'Turn on if playback crackles or sounds distorted. It adds a slight delay to all sound. This applies to every device.'
          }
        >
          <PillChoice
            name="extra-buffering"
            label="Extra audio buffering"
            options={BUFFERING}
            value={extraBuffering ? 'on' : 'off'}
            disabled={sessionOpen}
            onSelect={(chosen) => void store.choose('extraBuffering', chosen === 'on')}
          />
        </SettingRow>
      )}
    </section>
  );
}
