/*
 * Wraps a repository so that each write that stores something is followed by a call with its
 * song's id. Methods not replaced here are spread in as they are and call nothing. The call comes
 * after the write, so one that throws is not announced.
 */
import type { ArrangementRepository } from '../../db/songs/arrangement-repository';

/** The arrangements, with `changed` called for every song whose own are made, changed, used or deleted. */
export function announcedArrangements(
  arrangements: ArrangementRepository,
  changed: (songId: string) => void,
): ArrangementRepository {
  function told<Answer extends { readonly songId: string }>(answer: Answer): Answer {
    changed(answer.songId);
    return answer;
  }
  return {
    ...arrangements,
    ensureFirst(first) {
      // `ensureFirst` also answers for a song that has its default already; looking first keeps
      // that case silent.
      const known = arrangements.defaultFor(first.songId);
      return known ?? told(arrangements.ensureFirst(first));
    },
    create: (arrangement) => told(arrangements.create(arrangement)),
    rename: (id, name) => told(arrangements.rename(id, name)),
    update: (id, content) => told(arrangements.update(id, content)),
    delete(id) {
      // Read before the delete, as the song's id can't be looked up afterwards.
      const known = arrangements.get(id);
      arrangements.delete(id);
      if (known) changed(known.songId);
    },
    deleteForSong(songId) {
      const count = arrangements.deleteForSong(songId);
      if (count > 0) changed(songId);
      return count;
    },
    markUsed: (id) => told(arrangements.markUsed(id)),
  };
}
