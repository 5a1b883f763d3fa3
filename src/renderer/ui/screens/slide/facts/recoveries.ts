import type { ValidationIssue } from '../../../../../shared/ipc/playlists';
import type { SlideAvailability } from '../../../../../shared/playlists/playlist-rows';

/** Another download, the operator's own search for it, or the copy in their account. */
export type Recovery = 'requeue' | 'refind' | 'cloud';

/** The ways to get a slide's file back, the one to try first at the front. */
export function recoveriesOf(
  availability: SlideAvailability | null,
  issue: Pick<ValidationIssue, 'cloudBacked' | 'refindable'> | null,
): readonly Recovery[] {
  if (availability === 'missing') return ['requeue'];
  if (availability !== 'missing_local') return [];
  return [...(issue?.refindable ? (['refind'] as const) : []), ...(issue?.cloudBacked ? (['cloud'] as const) : [])];
}
