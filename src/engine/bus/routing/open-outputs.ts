import { bandOutputs, type ChannelMap, landingWidth, mainLanding, overlap, songMainMoved } from '../channel-map';

/**
 * The map as it can play while only the first `opened` outputs are open. More of them open only when nothing would be
 * cut off; until then the band is heard on the first outputs, and a click that would share them is silent.
 */
export function onOpenOutputs(map: ChannelMap, opened: number): ChannelMap {
  const landing = mainLanding(map);
  if (landing && landingWidth(landing) > opened) {
    return withoutSharedClick(withOpenSongs(onFirstOutputs(map, opened), opened));
  }
  return withOpenSongs(map, opened);
}

function onFirstOutputs(map: ChannelMap, opened: number): ChannelMap {
  const ownVocals = map.vocals !== null && opened >= 2;
  const main = opened >= 2 && !ownVocals ? [1, 2] : [1];
  const mainMono = main.length === 1 || (map.main.length === 2 && map.mainMono);
  const songsFollow = !songMainMoved(map) || (ownVocals && map.songMain.includes(2));
  return {
    ...map,
    main,
    mainMono,
    mainMoved: false,
    vocals: ownVocals ? 2 : null,
    ...(songsFollow ? { songMain: main, songMainMono: mainMono } : {}),
  };
}

/** A group whose send isn't open plays in the songs' main mix, and songs whose outputs aren't open play in the main. */
function withOpenSongs(map: ChannelMap, opened: number): ChannelMap {
  const isOpen = (output: number) => output <= opened;
  const sends = Object.entries(map.sends);
  const openSends = sends.filter(([, output]) => isOpen(output));
  const sent = openSends.length === sends.length ? map : { ...map, sends: Object.fromEntries(openSends) };
  if (map.songMain.every(isOpen)) return sent;
  const fallen = { ...sent, songMain: map.main, songMainMono: map.mainMono };
  return sharesBand(fallen) ? { ...fallen, monitor: null, monitorSuppressed: 'overlapsBand' } : fallen;
}

function withoutSharedClick(map: ChannelMap): ChannelMap {
  if (map.monitor && !songMainMoved(map) && overlap(map.monitor, map.main)) {
    return { ...map, monitor: null, monitorSuppressed: 'overlapsMain' };
  }
  return sharesBand(map) ? { ...map, monitor: null, monitorSuppressed: 'overlapsBand' } : map;
}

function sharesBand(map: ChannelMap): boolean {
  return map.monitor !== null && overlap(map.monitor, bandOutputs(map));
}
