/*
 * Joins the Full mix requests to the mixes, the downloads offer and the removal. What a window
 * sends is read into an id or a choice before it goes on, and the service's answer is returned as
 * it is. Nothing is kept between requests.
 */
import type { contract } from '../../../shared/ipc';
import { choiceOf } from '../../../shared/values/choice';
import { idOf } from '../../utils/read-id';
import type { HandlersOf } from '../../utils/register';
import type { DownloadsOffer } from '../full-mix/downloads-offer';
import type { FullMixes } from '../full-mix/full-mixes';
import type { MixRemoval } from '../full-mix/mix-removal';

export interface FullMixChannelPorts {
  readonly mixes: Pick<FullMixes, 'state' | 'request'>;
  readonly downloads: DownloadsOffer;
  readonly removal: MixRemoval;
}

/**
 * Shared by both offer requests, so that an offer is taken by the same reading with which it was
 * asked for.
 */
const downloadsOf = choiceOf(['full'], 'light');

/** The windows' requests about the Full mixes of songs. */
export function createFullMixHandlers({
  mixes,
  downloads,
  removal,
}: FullMixChannelPorts): HandlersOf<typeof contract.fullMix> {
  return {
    state: (packageFileId) => mixes.state(idOf(packageFileId)),
    download: (packageFileId) => mixes.request(idOf(packageFileId)),
    getOffer: (to) => downloads.offer(downloadsOf(to)),
    takeOffer: (to) => downloads.take(downloadsOf(to)),
    getRemoval: (packageFileId) => removal.ask(idOf(packageFileId)),
    remove: (packageFileId) => removal.remove(idOf(packageFileId)),
  };
}
