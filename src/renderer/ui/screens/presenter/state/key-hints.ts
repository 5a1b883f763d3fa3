import { useSpell } from '../../../window/spelling/spelling';
import { usePlaybackStore } from './playback-context';
import { isSingleSession } from './selectors';
import type { PlaybackState } from './state';

/** What the tooltip of a control says: its words, and the keys that work it just now. */
export const useKeyHint = (control: keyof typeof KEYS, words: string): string =>
  useSpell()(usePlaybackStore((state) => keyHint(state, control, words)));

export function keyHint(state: PlaybackState, control: keyof typeof KEYS, words: string): string {
  const keys = KEYS[control](state);
  return keys ? `${words} (${keys})` : words;
}

/** The mini player has the space bar alone, and an item played on its own keeps the keys that can't be chosen. */
const KEYS = {
  previous: ({ mini }) => !mini && 'Left Arrow',
  play: ({ mini }) => (mini ? 'Space' : 'P'),
  next(state) {
    const isSpace = state.spaceBarBehaviour === 'advance' && !isSingleSession(state);
    return !state.mini && (isSpace ? 'Right Arrow / Space' : 'Right Arrow');
  },
  mute: ({ mini }) => !mini && 'M',
  volume: (state) => !state.mini && (state.upDownArrowBehaviour === 'volume' || isSingleSession(state)) && 'Up/Down',
} as const satisfies Record<string, (state: PlaybackState) => string | false>;
