/*
 * Finds which auto pad transitions of the open playlist lack pads and which slides its pad
 * coverage leaves out, and keeps both lists of ids in the state. Each run takes the playlist as it
 * stands, asks about it, and stores the answers only if that playlist is still open and they
 * differ from what is known.
 */
import { runningOrder } from '../../../../../../shared/playlists/editor/running-order';
import { sameList } from '../../../../../../shared/values/lists/same-list';
import { collectRuns } from '../../../../window/tools/collect-runs';
import type { StoreContext } from '../context';
import type { PlaylistsState } from '../state';

/** Looks which pads the open playlist lacks, after whatever may have changed that. */
export function createSweeps({ api, data: { getState, setState } }: StoreContext): () => Promise<void> {
  const { playlists } = api;
  return collectRuns(async () => {
    const { playlist, slides } = getState();
    if (!playlist) return;
    // No other connector plays a sound of its own.
    const pads = runningOrder(slides).cards.filter(({ transition }) => transition?.type === 'auto_pad');
    const [facts, coverage] = await Promise.all([
      Promise.all(pads.map(({ id }) => playlists.transitionFacts(id).catch(() => null))),
      playlists.mediaCoverage(playlist.id).catch(() => null),
    ]);
    const now = getState();
    if (now.playlist?.id !== playlist.id) return;
    // Promise.all keeps the order of the pads, so facts[index] belongs to pads[index]. A question
    // that failed counts as no issue.
    const found: Pick<PlaylistsState, 'transitionIssueIds' | 'padCoverageIssueIds'> = {
      transitionIssueIds: pads.filter((_, index) => facts[index]?.missingPads.length).map(({ id }) => id),
      padCoverageIssueIds: coverage?.uncoveredSlideIds ?? [],
    };
    const isKnown =
      sameList(found.transitionIssueIds, now.transitionIssueIds) &&
      sameList(found.padCoverageIssueIds, now.padCoverageIssueIds);
    if (!isKnown) setState(found);
  });
}
