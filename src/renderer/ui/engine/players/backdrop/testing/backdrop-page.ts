/*
 * Gives page tests a slide player or a group background in a slot of its own, along with what it
 * puts out, tells and logs. Slides go through one registry with the default players, shared by all
 * tests of the page, and come back prepared but not started. A group background is built directly
 * by its factory and comes back unprepared, so a test must prepare it itself.
 */
import type { BedTrackReport } from '../../../../../../shared/ipc/playback-reports';
import type { GroupBackground, PlayableSlide } from '../../../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../../../shared/testing/prepared-slide';
import { createGainPitch } from '../../media/testing/media-page';
import type { EngineHost } from '../../protocol';
import { registerDefaultPlayers } from '../../register-players';
import { createPlayerRegistry } from '../../registry';
import { eventsOf, openSlot } from '../../testing/slot';
import { createGroupBackgroundFactory } from '../group-background-player';

export { measureLevels } from '../../../testing/measure-levels';
export { onDisk, wait } from '../../testing/slot';

const registry = createPlayerRegistry();
registerDefaultPlayers(registry, {
  pitchEngine: createGainPitch(),
  placement: { main: 'stereo', splitTrack: 'stereo' },
  forceGraph: true,
});

/** A slide as an engine has it, prepared, with what it tells and shows. */
export async function openSlide(changes: Partial<PlayableSlide>, host?: Partial<EngineHost>) {
  const { context, container, log, output } = openSlot(host);
  const slide = preparedSlide(changes);
  const player = registry.resolve(slide, context);
  // Taken before `prepare`, so that what the player tells while it prepares isn't missed.
  const events = eventsOf(player);
  await player.prepare(slide, context);
  // `said` reads the log anew at each call, so it also names lines written after the slide was
  // opened.
  return { player, slide, container, events, output, said: () => log.lines.map(({ name }) => name) };
}

export function openGroup(descriptor: Partial<GroupBackground>, host?: Partial<EngineHost>) {
  const { context, container, output } = openSlot(host);
  const told: BedTrackReport[] = [];
  // The descriptor is merged one level deep: a `visual` handed in replaces the default one whole,
  // so it has to be complete, as `visual()` makes it.
  const build = createGroupBackgroundFactory(context, {
    descriptor: { visual: visual({}), audio: null, ...descriptor },
    groupId: 'show',
    placement: { main: 'stereo', splitTrack: 'stereo' },
    onBedTrack: (track) => told.push(track),
  });
  const player = build(container);
  // The factory may answer without a player, and then there are no events either. `told` keeps
  // filling as the bed reports its tracks.
  return { player, events: player && eventsOf(player), container, output, told, slide: preparedSlide(), context };
}

export function visual(changes: Partial<GroupBackground['visual']>): GroupBackground['visual'] {
  return {
    type: 'none',
    mediaUrl: null,
    color: null,
    fit: null,
    loopCrossfade: 0,
    title: null,
    thumbnailUrl: null,
    ...changes,
  };
}
