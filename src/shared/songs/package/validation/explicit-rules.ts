/*
 * Runs four sets of rules over one song and sorts their findings into errors and warnings. The
 * derivation is worked out once, before any rule, and shared by the timing and section rules.
 */
import type { Derivation } from '../../beats/derivation';
import { derive } from '../../beats/derivation';
import type { Issue } from '../issue';
import type { SongPackage } from '../manifest';
import { audioRules } from './audio-rules';
import { cueRules } from './cue-rules';
import type { Finding } from './finding';
import { sectionRules } from './section-rules';
import { timingRules } from './timing-rules';

/** The rules a schema can't express, over a manifest that the schema passed. Every rule runs; none stops another. */
export function explicitRules(song: SongPackage): Record<'errors' | 'warnings', Issue[]> {
  // The generators are drained into an array because it is filtered twice; both lists keep the
  // order of the rules.
  const findings = [...allRules(song, derive(song))];
  const issuesOf = (level: Finding['level']) => findings.filter((f) => f.level === level).map((f) => f.issue);
  return { errors: issuesOf('error'), warnings: issuesOf('warning') };
}

function* allRules(song: SongPackage, derivation: Derivation): Generator<Finding> {
  yield* timingRules(song, derivation);
  yield* sectionRules(song, derivation);
  yield* audioRules(song);
  yield* cueRules(song);
}
