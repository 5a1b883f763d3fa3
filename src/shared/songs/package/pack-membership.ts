import { cueSampleFiles } from './cue-samples';
import { child, type Issue, index } from './issue';
import type { CoreRole, SongPackage } from './manifest';

/** Which pack holds each of a song's members: it follows from where the manifest names the member's file id. */
export interface PackMembership {
  /** The manifest, the sums and any cue samples: every download of the song holds them. */
  standard: string[];
  /** The Full mix's stems; none for a version of a song. */
  full: string[];
  /** The manifest field that names each member. */
  fieldOf: ReadonlyMap<string, string>;
}

/** The entry names of delivered packs; `full` is null when only the Standard pack was asked for. */
export interface DeliveredEntries {
  standard: readonly string[];
  full: readonly string[] | null;
}

export const MANIFEST = 'song.json';

/** The sums of a song with a Full mix, and those of a version without one. */
const CORE_ROLES: readonly CoreRole[] = ['vocals', 'drums', 'pitched'];
const VERSION_ROLES: readonly CoreRole[] = ['vocals', 'pitched'];

export function packMembership(song: SongPackage): PackMembership {
  const standard = [
    { field: MANIFEST, file: MANIFEST },
    ...filesOf('audio.coreTier', song.audio.coreTier),
    ...cueSampleFiles(song),
  ];
  const full = filesOf('audio.fullStems', song.audio.fullStems ?? []);
  return {
    standard: standard.map(({ file }) => file),
    full: full.map(({ file }) => file),
    fieldOf: new Map([...standard, ...full].map(({ field, file }) => [file, field])),
  };
}

/** Checks what packs hold against the manifest. Names are compared without their extension. */
export function checkPackMembership(song: SongPackage, entries: DeliveredEntries): { ok: boolean; errors: Issue[] } {
  const { standard, full, fieldOf } = packMembership(song);
  const inStandard = new Set(entries.standard.map(stemOf));
  const inFull = entries.full && new Set(entries.full.map(stemOf));
  const errors: Issue[] = [];
  const refuse = (member: string, fault: string) =>
    errors.push({ field: fieldOf.get(member) ?? '', message: `"${member}" ${fault}` });

  for (const member of standard) {
    if (!inStandard.has(stemOf(member))) refuse(member, 'missing from the Standard pack');
    if (inFull?.has(stemOf(member))) refuse(member, 'present in both packs');
  }
  for (const member of full) {
    if (inStandard.has(stemOf(member))) refuse(member, 'duplicated into the Standard pack');
    if (inFull && !inFull.has(stemOf(member))) refuse(member, 'missing from the Full pack');
  }

  const named = new Set([...standard, ...full].map(stemOf));
  const refuseStrays = (field: string, stems: Iterable<string>) => {
    for (const stem of stems) if (!named.has(stem)) errors.push({ field, message: `stray entry "${stem}"` });
  };
  refuseStrays('pack.standard', inStandard);
  refuseStrays('pack.full', inFull ?? []);

  return { ok: errors.length === 0, errors };
}

/** The roles the song's sums must carry, each once. */
export function wantedCoreRoles(song: Pick<SongPackage, 'audio'>): readonly CoreRole[] {
  return song.audio.fullStems === undefined ? VERSION_ROLES : CORE_ROLES;
}

/** The file ids a list of the manifest names, each with its field. */
export function filesOf(path: string, list: readonly { file: string }[]): { field: string; file: string }[] {
  return list.map(({ file }, position) => ({ field: child(index(path, position), 'file'), file }));
}

function stemOf(name: string): string {
  return name.replace(/\.[A-Za-z0-9]+$/, '');
}
