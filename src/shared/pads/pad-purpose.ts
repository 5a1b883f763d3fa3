import type { PadPurpose } from '../playback/prepared-slide';
import { choiceOf } from '../values/choice';
import type { JsonRecord } from '../values/json';

/** What an automatic pad is for, in the order in which it is offered. */
export const PAD_PURPOSES = ['talk', 'link'] as const satisfies readonly PadPurpose[];

export const PAD_PURPOSE_COPY = {
  talk: { title: 'Talk pad', summary: 'A pad to speak over' },
  link: { title: 'Link pad', summary: 'A short bridge between songs in different keys' },
} as const satisfies Record<PadPurpose, object>;

/** How a pad ends when nothing else was chosen: by the operator, or after a set time. */
export const PAD_PURPOSE_DEFAULT_MODE = { talk: 'hold', link: 'timed' } as const satisfies Record<PadPurpose, string>;

export const storedPadPurpose = choiceOf(PAD_PURPOSES, null);

/** A connector's settings name the purpose, or else tell it by how the pad ends. */
export const padPurposeOf = ({ purpose, mode }: JsonRecord): PadPurpose =>
  storedPadPurpose(purpose) ?? (mode === 'timed' ? 'link' : 'talk');
