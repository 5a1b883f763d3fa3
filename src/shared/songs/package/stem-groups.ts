import type { SongPackage, StemGroup } from './manifest';

export interface GroupName {
  id: string;
  /** In British English; localised where it is drawn. */
  name: string;
}

/** The groups the system names itself; `cues` never has a fader in the mixer. */
const KNOWN_GROUPS: readonly GroupName[] = [
  { id: 'cues', name: 'Cues' },
  { id: 'drums', name: 'Drums' },
  { id: 'bass', name: 'Bass' },
  { id: 'acoustic', name: 'Acoustic Guitar' },
  { id: 'electric', name: 'Electric Guitar' },
  { id: 'piano', name: 'Piano' },
  { id: 'keyboard', name: 'Keyboard' },
  { id: 'pads', name: 'Pads' },
  { id: 'other', name: 'Other' },
  { id: 'vocals', name: 'Vocals' },
];

// These lead the mixer whatever order the song declares.
const LEADING_GROUPS: readonly string[] = ['vocals', 'acoustic', 'piano'];

/** A group as it is drawn: under the system's name for it, or else under the song's title. */
export interface GroupRow extends StemGroup {
  name: string;
  known: boolean;
}

function knownGroup(id: string): GroupName | null {
  return KNOWN_GROUPS.find((group) => group.id === id) ?? null;
}

/** The song's groups in the mixer's order; none for a version of a song, or while there is no song. */
export function groupsInRenderOrder(song: Pick<SongPackage, 'audio'> | null | undefined): GroupRow[] {
  const rows = (song?.audio.groups ?? []).map(({ id, title, order }) => {
    const known = knownGroup(id);
    return { id, title, order, name: known?.name ?? title, known: known !== null };
  });
  return rows.sort((a, b) => leadPosition(a.id) - leadPosition(b.id) || a.order - b.order);
}

/** The groups that have a fader, in order. */
export function mixerGroups(song: Pick<SongPackage, 'audio'>): GroupRow[] {
  return groupsInRenderOrder(song).filter((group) => group.id !== 'cues');
}

function leadPosition(id: string): number {
  const position = LEADING_GROUPS.indexOf(id);
  return position === -1 ? LEADING_GROUPS.length : position;
}
