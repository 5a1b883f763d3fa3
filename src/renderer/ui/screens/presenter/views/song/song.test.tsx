import { type ReactNode, useEffect, useState } from 'react';
import { expect, it, vi } from 'vitest';
import type { PlaybackPublicState } from '../../../../../../shared/playback/session-records';
import { NO_SONG_LIVE } from '../../../../../../shared/songs/live/changes';
import { standaloneSongSlideId } from '../../../../../../shared/songs/slide/unstored-slide-ids';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { publicState } from '../../../../../../shared/testing/public-state';
import { silentRendererLog } from '../../../../log/renderer-log';
import { exampleSongSlide } from '../../../../testing/example-song';
import { mountView } from '../../../../testing/mount-view';
import type { Answers } from '../../../../testing/test-bridge';
import { useShellApi } from '../../../../window/shell-api';
import { useShellStoreApi } from '../../../../window/shell-store';
import { PlaybackProvider } from '../../state/playback-context';
import { createPlaybackStore, type PlaybackStore } from '../../state/playback-store';
import { OnAirSongBar } from './on-air-song-bar';
import { SongControls } from './song-controls';
import { SongStrip } from './song-strip';
import { VocalLevel } from './vocal-level';

/**
 * Shared by all tests here and changed in place: a test that sets planSec leaves it so for the
 * tests after it.
 */
const heard = { planSec: 50 };
/**
 * Set as OnAir mounts, so a test can call the store directly, as with showSongControl. It may be
 * read only after play has resolved.
 */
let playback: PlaybackStore;

function OnAir({ children }: { readonly children: ReactNode }) {
  const [api, shell] = [useShellApi(), useShellStoreApi()];
  // The initializer form makes one store for each mount; a plain call would build a new one on
  // every render.
  const [store] = useState(() => createPlaybackStore({ api, shell, log: silentRendererLog }));
  useEffect(() => {
    playback = store;
    // The object is spread at each call and not once, so a change to planSec during a test is
    // heard at the next look.
    const stage = { mute: () => null, countInBeat: () => null, heard: () => ({ slideId: 'song-slide', ...heard }) };
    const leave = store.stage.fill(stage);
    const stop = store.start();
    // Takes the stage out and stops the store on unmount, so that a finished test leaves neither
    // running.
    return () => {
      leave();
      stop();
    };
  }, [store]);
  return <PlaybackProvider store={store}>{children}</PlaybackProvider>;
}

const done = () => ({ success: true }) as const;

async function play(view: ReactNode, state: Partial<PlaybackPublicState> = {}, answers: Answers = {}) {
  // The test's own answers come last, so they can replace the default that every stored setting is
  // undefined.
  const screen = await mountView(<OnAir>{view}</OnAir>, { answers: { 'store:get': () => undefined, ...answers } });
  const song = { currentSlide: exampleSongSlide(), slideDuration: 242 };
  // Later parts win: the example song first, then the state for the whole test, then what this one
  // push changes.
  const push = (more: Partial<PlaybackPublicState> = {}) =>
    screen.bridge.push('playback:state-update', publicState({ ...song, ...state, ...more }));
  // Sent only after mounting, once the store has started and can receive it.
  push();
  return { ...screen, push };
}

it('has a section play next, and says once that it can', async () => {
  const { getByRole, getByText, bridge } = await play(<SongStrip />, {}, { 'playback:tap-song-strip': done });
  const hint = getByText('Click a section to play it next');
  await expect.element(hint).toBeVisible();
  await getByRole('button', { name: 'Tag' }).click();
  expect(bridge.calls('playback:tap-song-strip')).toEqual([['item-9']]);
  // The press on the section also stores that the hint was dismissed, which is why the hint is
  // gone without its close button being used.
  expect(bridge.calls('store:set')).toEqual([['strip.tapHintDismissed', true]]);
  await expect.element(hint).not.toBeInTheDocument();
});

it('follows the song as the room hears it', async () => {
  const { getByRole } = await play(<SongStrip />);
  await expect.element(getByRole('button', { name: 'Chorus' }).first()).toHaveAttribute('aria-current', 'true');
  // No state is pushed here: the strip finds the new second by itself, as it looks at the stage on
  // a timer.
  heard.planSec = 5;
  await expect.element(getByRole('button', { name: 'Intro' })).toHaveAttribute('aria-current', 'true');
});

it('changes the song for this play, and takes it all back', async () => {
  const { getByRole, bridge, push } = await play(<SongControls />, {}, { 'playback:set-song-group': done });
  await getByRole('button', { name: 'Show song controls' }).click();
  const reset = getByRole('button', { name: 'Reset' });
  // Nothing is changed yet, so there is nothing to take back; the mute below is what enables the
  // button.
  await expect.element(reset).toBeDisabled();
  await getByRole('button', { name: 'Mute Bass' }).click();
  expect(bridge.calls('playback:set-song-group')).toEqual([['song-slide', { groupId: 'bass', muted: true }]]);
  await reset.click();
  expect(bridge.calls('playback:reset-song-live')).toEqual([['song-slide']]);
  // In the simple mix the vocals have a slider, but no channel has a Solo button.
  push({ songMix: { heard: 'simple', onPlay: null } });
  await expect.element(getByRole('slider', { name: 'Vocals' })).toBeVisible();
  await expect.element(getByRole('button', { name: /^Solo/ })).not.toBeInTheDocument();
});

it('shows what the chords need, and picks nothing that the slide shows by itself', async () => {
  const { getByRole, getByText, bridge } = await play(<SongControls />);
  // Opens the folded card as well as asking for the row, so the test needs no press on the header.
  playback.showSongControl('chords');
  // Keeps only the chords of each call, in the order of the clicks.
  const chosen = () => bridge.calls('playback:set-song-lyrics').map(([, choice]) => choice.chords);
  await getByText('Corner').click();
  await expect.element(getByRole('radiogroup', { name: 'Style' })).toBeVisible();
  await getByText('Above words').click();
  await expect.element(getByRole('group', { name: 'Capo' })).toBeVisible();
  await expect.element(getByRole('radiogroup', { name: 'Style' })).not.toBeInTheDocument();
  await getByText('Off').click();
  // Off arrives as null, which is no choice at all, so the song counts as unchanged and Reset is
  // disabled again.
  expect(chosen()).toEqual(['corner', 'inline', null]);
  await expect.element(getByRole('button', { name: 'Reset' })).toBeDisabled();
});

it('brings a row that was asked for into view, once', async () => {
  const { getByRole } = await play(<SongControls />);
  await expect.element(getByRole('button', { name: 'Show song controls' })).toBeVisible();
  // Spied on only once the card is there, so that scrolling during the mount is not counted.
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView');
  playback.showSongControl('mixer');
  await vi.waitFor(() => expect(scroll).toHaveBeenCalledOnce());
  // Folding and opening draws the rows anew, yet the ask was already answered, so the count must
  // stay at one.
  await getByRole('button', { name: 'Hide song controls' }).click();
  await getByRole('button', { name: 'Show song controls' }).click();
  expect(scroll).toHaveBeenCalledOnce();
  scroll.mockRestore();
});

it('has the switch of a saved arrangement that plays on its own', async () => {
  const song = { songId: 'lanterns', title: '', author: null, ccli: null, copyright: null, key: 'D' };
  const one = { name: 'Morning', lastUsedAt: null, durationSec: 242, keyOffset: 0, background: null };
  const arrangements = [{ ...one, id: 'a', fullMixer: true, fullMixerWithoutFullMix: false }];
  const answers: Answers = {
    'songs:arrangements': () => ({ ...song, offersFullMixer: true, arrangements }),
    'full-mix:state': () => ({ kind: 'here' }),
    'songs:set-full-mixer': () => undefined,
  };
  // The id has to be made from the arrangement's own, since the switch is shown only for a slide
  // whose id leads back to one.
  const currentSlide = exampleSongSlide({ id: standaloneSongSlideId('a') });
  // The simple mix is heard while the full one waits for the next play, which brings up the text
  // about pausing.
  const songMix = { heard: 'simple', onPlay: 'full' } as const;
  const { getByRole, getByText, bridge } = await play(<SongControls />, { currentSlide, songMix }, answers);
  playback.showSongControl('mixer');
  const fullMixer = getByRole('switch', { name: 'Full mixer' });
  await expect.element(fullMixer).toBeChecked();
  await expect.element(getByText('Pause and play again to hear the Full mix.')).toBeVisible();
  await fullMixer.click();
  // The switch began checked, so one press asks for off.
  expect(bridge.calls('songs:set-full-mixer')).toEqual([[{ arrangementId: 'a', on: false }]]);
});

it('moves the vocals of a film, and those of a song in its mix', async () => {
  const film = preparedSlide({ mediaType: 'video', rightVolume: 0.456 });
  const answers: Answers = { 'playback:set-vocal-level': done };
  const { getByRole, bridge, push } = await play(<VocalLevel />, { currentSlide: film }, answers);
  const slider = getByRole('slider', { name: 'Vocal level' });
  // 0.456 is 45.6 percent and is shown rounded, as 46.
  await expect.element(slider).toHaveValue('46');
  await slider.fill('25');
  expect(bridge.calls('playback:set-vocal-level')).toEqual([[{ level: 0.25 }]]);
  // A film whose vocals are gated offers no slider, even with its right channel's volume set.
  push({ occupancyId: 2, currentSlide: { ...film, id: 'own', vocalGated: true } });
  await expect.element(slider).not.toBeInTheDocument();
  push({
    occupancyId: 3,
    currentSlide: exampleSongSlide(),
    songLive: { ...NO_SONG_LIVE, groups: { vocals: { level: 0.5 } } },
  });
  // The song's own level of 0.5 now fills the slider, and the move to 80 goes to the vocals group
  // as 0.8 and not to the film's level.
  await expect.element(slider).toHaveValue('50');
  await slider.fill('80');
  expect(bridge.calls('playback:set-song-group')).toEqual([['song-slide', { groupId: 'vocals', level: 0.8 }]]);
});

it('leaves the vocals alone where the operator has them so', async () => {
  const answers: Answers = { 'store:get': (key) => (key === 'audio.vocalControlsEnabled' ? false : undefined) };
  const { container } = await play(<VocalLevel />, {}, answers);
  // An absence can't be waited for, so the view gets 50 ms in which a slider could wrongly appear.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(container.querySelector('input')).toBeNull();
});

it('goes on from its pad under the Song Editor', async () => {
  // A pad that is holding is what makes the bar show its Continue button.
  const pad = { afterItemId: 'item-8', holding: true, asked: false, next: true, played: [], returning: null };
  const { getByRole, bridge, push } = await play(<OnAirSongBar slideId="song-slide" />, { songPad: pad });
  await getByRole('button', { name: 'Continue' }).click();
  expect(bridge.calls('playback:next')).toHaveLength(1);
  // The bar was mounted for 'song-slide', so another current slide must remove it.
  push({ occupancyId: 2, currentSlide: exampleSongSlide({ id: 'another' }) });
  await expect.element(getByRole('group', { name: 'Song sections' })).not.toBeInTheDocument();
});
