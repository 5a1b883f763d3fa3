/*
 * Hands the media store and the copies store of one open page to the components below it, with
 * hooks that subscribe to a selected part of either.
 */
import { createContext, useContext } from 'react';
import { useStore } from 'zustand';
import type { KeepCopy, KeepCopyFacts } from '../../state/keep-copy';
import type { MyMedia, MyMediaState } from '../../state/my-media';

export interface OpenMedia {
  readonly media: MyMedia;
  readonly copies: KeepCopy;
}

/**
 * Null by default, so that useOpenMedia can tell a missing provider and throw.
 */
export const MediaContext = createContext<OpenMedia | null>(null);

export function useOpenMedia(): OpenMedia {
  const open = useContext(MediaContext);
  if (!open) throw new Error('useOpenMedia needs a MyMediaPage above it');
  return open;
}

/**
 * The component renders again only when the selected value changes.
 */
export const useMedia = <Value>(selector: (state: MyMediaState) => Value): Value =>
  useStore(useOpenMedia().media.state, selector);
export const useCopies = <Value>(selector: (state: KeepCopyFacts) => Value): Value =>
  useStore(useOpenMedia().copies.state, selector);
