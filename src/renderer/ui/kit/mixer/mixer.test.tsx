/*
 * Mounts the mixer's rows and its starting mixes with the example song, works them by their
 * accessible names, and checks what the callbacks are told and which rows are dimmed. The mix is
 * fixed for each test: callbacks are spies that feed nothing back, so a press changes no level,
 * mute or solo on screen.
 */
import { expect, it, vi } from 'vitest';
import type { ArrangementMix } from '../../../../shared/songs/mix/channels';
import { fullMixerGroups } from '../../../../shared/songs/mix/mixer/mixer-groups';
import { exampleSong } from '../../testing/example-song';
import { mountView } from '../../testing/mount-view';
import { Channels } from './channel-row';
import { MixPresets } from './mix-presets';
import { MixerGroups } from './mixer-groups';

/**
 * Mounts the groups as the Full mix, which is what gives the group rows their solo buttons.
 */
async function show(mix: ArrangementMix) {
  const onChannel = vi.fn();
  const groups = fullMixerGroups(exampleSong);
  const view = await mountView(
    <Channels>
      <MixerGroups on="full" song={exampleSong} {...{ mix, groups, onChannel }} />
    </Channels>,
  );
  return { ...view, onChannel };
}

// The fader counts in per cent and the mix in shares, so 40 arrives as 0.4. Choir has a row only
// after Vocals is opened, so that click must come before its solo.
it('moves a group, and an instrument once its group is open', async () => {
  const { getByRole, onChannel } = await show({});
  await getByRole('slider', { name: 'Bass' }).fill('40');
  await getByRole('button', { name: 'Mute Piano' }).click();
  await getByRole('button', { name: 'Vocals, show stems' }).click();
  await getByRole('button', { name: 'Solo Choir' }).click();
  expect(onChannel.mock.calls).toEqual([
    ['groups', 'bass', { level: 0.4 }],
    ['groups', 'piano', { muted: true }],
    ['stems', 'choir', { soloed: true }],
  ]);
});

it('dims what a solo silences, but not the group that it belongs to', async () => {
  const { getByRole, container } = await show({ stems: { choir: { soloed: true } } });
  await getByRole('button', { name: 'Vocals, show stems' }).click();
  // Names of the faders in rows that aren't dimmed, in the order they are drawn. Vocals was opened
  // first so that its other stems are on the page and would show up here if they weren't dimmed.
  const heard = [...container.querySelectorAll('.qx-channel:not(.silenced) input')].map((fader) => fader.ariaLabel);
  expect(heard).toEqual(['Vocals', 'Choir']);
});

// A mix with only a master counts as Full, even at 0.5: the master has no part in the match.
// Instrumental then mutes the vocals, leaves their level at 1 and carries the 0.5 over.
it('takes a starting mix at the master that stands', async () => {
  const onTake = vi.fn();
  const view = await mountView(<MixPresets song={exampleSong} mix={{ master: 0.5 }} onTake={onTake} />);
  await expect.element(view.getByRole('button', { name: 'Full' })).toHaveAttribute('aria-pressed', 'true');
  await view.getByRole('button', { name: 'Instrumental' }).click();
  expect(onTake).toHaveBeenCalledExactlyOnceWith({
    groups: { vocals: { level: 1, muted: true, soloed: false } },
    stems: {},
    master: 0.5,
  });
});
