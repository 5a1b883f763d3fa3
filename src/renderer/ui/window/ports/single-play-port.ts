import type { PlayContext, SingleItem } from '../../../../shared/ipc/playback';
import { createRequestPort, type RequestPort } from './request-port';

/** An item to play without a playlist, and where Play was pressed. */
export interface SinglePlayRequest extends SingleItem {
  readonly context: PlayContext;
}

export type SinglePlayPort = RequestPort<SinglePlayRequest>;

/** The way to the presenter, which answers whether it has anything to show: the item, a question or a refusal. */
export const singlePlayPort: SinglePlayPort = createRequestPort();
