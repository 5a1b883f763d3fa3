/*
 * Checks the audio part of a manifest against itself and yields an error for each broken link. The
 * groups come first, then the roles of the core tier, then one pass over the file ids of stems,
 * sums and cue samples. No error ends the run, so one mistake may surface in several places.
 */
import { cueSampleFiles } from '../cue-samples';
import { child, index } from '../issue';
import type { SongPackage } from '../manifest';
import { filesOf, wantedCoreRoles } from '../pack-membership';
import { error, type Finding } from './finding';

/** Groups and stems name each other, the sums have their roles, and no file id serves twice. */
export function* audioRules(song: SongPackage): Generator<Finding> {
  yield* groupRules(song);

  const wanted = wantedCoreRoles(song);
  const roles = song.audio.coreTier.map((sum) => sum.role);
  // Equal length with no wanted role absent rules out repeats and extras: vocals, vocals, pitched
  // has three entries but lacks drums.
  if (roles.length !== wanted.length || wanted.some((role) => !roles.includes(role))) {
    yield error('audio.coreTier', `must carry roles ${wanted.join(', ')} exactly once each`);
  }

  const claimedBy = new Map<string, string>();
  const { coreTier, fullStems = [] } = song.audio;
  const files = [...filesOf('audio.fullStems', fullStems), ...filesOf('audio.coreTier', coreTier)];
  // The first claim stays in the map, so later duplicates name that field. Stems come before sums,
  // and sums before cue samples.
  for (const { field, file } of [...files, ...cueSampleFiles(song)]) {
    const claim = claimedBy.get(file);
    if (claim === undefined) claimedBy.set(file, field);
    else yield error(field, `duplicate file id "${file}" (also ${claim})`);
  }
}

function* groupRules({ audio: { groups = [], fullStems = [] } }: SongPackage): Generator<Finding> {
  const ids = new Set<string>();
  const orders = new Set<number>();
  for (const [i, { id, order }] of groups.entries()) {
    const path = index('audio.groups', i);
    if (ids.has(id)) yield error(child(path, 'id'), 'duplicate group id');
    if (orders.has(order)) yield error(child(path, 'order'), 'duplicate group order');
    ids.add(id);
    orders.add(order);
  }

  // The link is checked both ways: a stem needs a declared group, and a group needs a stem.
  const used = new Set(fullStems.map((stem) => stem.group));
  for (const [i, { group }] of fullStems.entries()) {
    if (!ids.has(group)) {
      yield error(child(index('audio.fullStems', i), 'group'), `references undeclared group "${group}"`);
    }
  }
  for (const [i, { id }] of groups.entries()) {
    if (!used.has(id)) yield error(index('audio.groups', i), `group "${id}" declares no stem`);
  }
}
