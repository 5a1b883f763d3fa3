/*
 * Builds the players that the tests drive inside the page and hands each one back with what it
 * draws, tells and logs. Slides go through the registry as in an engine, whereas songs and group
 * layers are made directly. Every call opens a slot of its own. Slides and songs come back
 * prepared; a group is left to its caller, as it may have no player at all.
 */
import type { BedTrackReport } from '../../../../shared/ipc/playback-reports';
import { noGroupVisual } from '../../../../shared/playback/blank-slide';
import type { Backdrop, GroupBackground, PlayableSlide } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import type { SongControls } from '../../../song/song-controls';
import { createGainPitch } from '../../media/testing/media-page';
import type { EngineHost } from '../../protocol';
import { registerDefaultPlayers } from '../../register-players';
import { createPlayerRegistry } from '../../registry';
import { createAbsentSongPlayer } from '../../song/absent-song-player';
import { eventsOf, openSlot } from '../../testing/slot';
import { createAudioBackdropPlayer } from '../audio-backdrop-player';
import { createGroupBackgroundFactory } from '../group-background-player';

export { measureLevels } from '../../../testing/measure-levels';
export { onDisk, wait } from '../../testing/slot';

const registry = createPlayerRegistry();
registerDefaultPlayers(registry, createGainPitch());

/** A slide as an engine has it, prepared, with what it tells and shows. */
export async function openSlide(changes: Partial<PlayableSlide>, host?: Partial<EngineHost>) {
  const { context, container, log, output } = openSlot(host);
  const slide = preparedSlide(changes);
  const player = registry.resolve(slide, context);
  // Listens before preparing, so nothing that is told on the way gets lost.
  const events = eventsOf(player);
  await player.prepare(slide, context);
  // The log lines are read at each call, so a test sees those written up to that moment.
  return { player, slide, container, events, output, said: () => log.lines.map(({ name }) => name) };
}

/** A song that takes every save; only its background is drawn. */
export async function openSong(audioBackdrop: Backdrop) {
  const { context, container } = openSlot();
  const slide = preparedSlide({ mediaType: 'stems', audioBackdrop });
  const saved: (Backdrop | null)[] = [];
  const applyContent: SongControls['applyContent'] = (next) => {
    saved.push(next.audioBackdrop);
    return null;
  };
  // Nothing else of a song's controls is used here.
  const song = { applyContent } as SongControls;
  // The recording song comes after the spread, or the absent player's own would take its place.
  const player = createAudioBackdropPlayer(context, { ...createAbsentSongPlayer(undefined), song });
  await player.prepare(slide, context);
  // Each save starts from the slide as it was opened and changes the background alone.
  const save = (audioBackdrop: Backdrop) => player.song?.applyContent({ ...slide, audioBackdrop });
  return { player, container, saved, save };
}

/**
 * Without a descriptor the group has neither picture nor music, and the player is null. It comes
 * unprepared, with the slide and context that preparing needs.
 */
export function openGroup(descriptor: Partial<GroupBackground>, host?: Partial<EngineHost>) {
  const { context, container, output } = openSlot(host);
  const told: BedTrackReport[] = [];
  const build = createGroupBackgroundFactory(context, {
    descriptor: { visual: visual({}), audio: null, ...descriptor },
    groupId: 'show',
    onBedTrack: (track) => told.push(track),
  });
  const player = build(container);
  return { player, events: player && eventsOf(player), container, output, told, slide: preparedSlide(), context };
}

/**
 * Fills in a whole visual, so a test names only the fields it cares about.
 */
export function visual(changes: Partial<GroupBackground['visual']>): GroupBackground['visual'] {
  return { ...noGroupVisual, ...changes };
}
