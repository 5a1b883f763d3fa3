/*
 * Makes a new error each time a closed stem file is used.
 */
import { StemFileError } from '../../../shared/stem-audio/byte-source';

export const closedError = () => new StemFileError('the stem file is closed');
