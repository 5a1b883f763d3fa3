import { isDiskFull } from '../files/disk-full';
import { CHANGE_NOT_SAVED } from './playlists';

/** What the operator reads when something can't be stored: trying again doesn't help on a full disk. */
export const notSavedSentence = (failure: unknown, otherwise: string = CHANGE_NOT_SAVED): string =>
  isDiskFull(failure) ? 'That change couldn’t be saved because the disk is full.' : otherwise;
