import type { FileAliasService } from '../../aliases/file-aliases';
import type { KeptCopies } from '../../held/kept-copies';
import type { DownloadPorts } from '../../ports';
import type { Origins } from '../origins';
import type { Waits } from '../waits';
import type { Attempt, Attempts } from './attempts';

/**
 * Follows the seller's replacements while a file is fetched. "moved": the attempt goes on as that of the new file. "over":
 * the new file is here, or is being fetched already. "same": there is none for this file, or none may take its place now.
 */
export type FollowReplacement = (attempt: Attempt, aliases: unknown, source: string) => Promise<Followed>;

type Followed = 'same' | 'moved' | 'over';

export interface FollowParts {
  readonly aliases: FileAliasService;
  readonly attempts: Attempts;
  readonly waits: Waits;
  readonly kept: KeptCopies;
  readonly origins: Origins;
}

export function createReplacementFollower(
  { files }: Pick<DownloadPorts, 'files'>,
  { aliases, attempts, waits, kept, origins }: FollowParts,
): FollowReplacement {
  function follow(attempt: Attempt, newFileId: string): Followed {
    const { fileId } = attempt;
    if (files.exists(fileId)) return 'same';
    const row = files.getById(newFileId);
    if (!row) return 'over';

    // Whoever waits for the old file waits for the new one, and its old copy stays until that has landed.
    for (const { move } of [waits, kept, origins]) move(fileId, newFileId);
    const isHere = row.status === 'completed';
    if (isHere) {
      kept.discardStranded(newFileId);
      waits.tell(newFileId, { settlement: 'completed', fileId: newFileId });
    }
    if (isHere || attempts.of(newFileId)) return 'over';
    attempt.moveTo(newFileId);
    return 'moved';
  }

  return async (attempt, map, source) => {
    let followed: Followed = 'same';
    const moved = (newFileId: string) => {
      followed = follow(attempt, newFileId);
    };
    // The whole list may take a while, in which the attempt can be stopped.
    await attempt.unlessStopped(aliases.apply(map, { source, follower: { attempt, moved } }));
    return followed;
  };
}
