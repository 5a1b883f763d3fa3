/*
 * Carries the shell store's view, background and flags, the fullscreen state and the platform over
 * to the document's body and root. The effects that add classes also take them off when their
 * value changes or the component unmounts, so no stale class lingers. Fullscreen is read and
 * followed through the shell API, not the store.
 */
import { useEffect } from 'react';
import { useShellApi } from '../../window/shell-api';
import { useShellStore } from '../../window/shell-store';
import { readThenFollow } from '../../window/tools/read-then-follow';
import { platformOf } from './platform';

/** The one writer of the classes on the page's body: the sheets lay the window out by them. */
export function useBodyAttributes(): void {
  const view = useShellStore((state) => state.view);
  const background = useShellStore((state) => state.loginBackground);
  const backReasons = useShellStore((state) => state.backReasons);
  const { window: frame, on } = useShellApi();

  useEffect(() => {
    document.body.dataset.view = view;
    if (view === 'login') delete document.documentElement.dataset.bsTheme;
    else document.documentElement.dataset.bsTheme = 'dark';
  }, [view]);

  useEffect(() => {
    // Written as it stands, so the store has to hold a whole CSS image value such as url(…), not a
    // bare address.
    document.body.style.backgroundImage = background ?? '';
    return () => void document.body.style.removeProperty('background-image');
  }, [background]);

  useEffect(() => {
    // Nulls must go, since classList.add would turn one into a class called "null".
    const classes = Object.values(backReasons).filter((name) => name !== null);
    document.body.classList.add(...classes);
    return () => document.body.classList.remove(...classes);
  }, [backReasons]);

  useEffect(() => {
    const stop = readThenFollow({
      read: frame.isFullscreen,
      follow: (listener) => on('window:fullscreen-changed', listener),
      take: (isFullscreen) => void document.body.classList.toggle('fullscreen', isFullscreen),
    });
    return () => {
      stop();
      // The toggle above has no cleanup of its own, so the class is taken off here.
      document.body.classList.remove('fullscreen');
    };
  }, [frame, on]);

  useBodyClass(platformClass(), true);
  useBodyClass(
    'show-offcanvas',
    useShellStore((state) => state.offcanvasOpen),
  );
  useBodyClass(
    'playback-mode',
    useShellStore((state) => state.playbackMode),
  );
  useBodyClass(
    'has-active-playback',
    useShellStore((state) => state.hasActivePlayback),
  );
  useBodyClass(
    'has-mini-playback',
    useShellStore((state) => state.hasMiniPlayback),
  );
  useBodyClass(
    'presenter-covers-title-bar',
    useShellStore((state) => state.presenterCoversTitleBar),
  );
}

/**
 * An unrecognised user agent counts as Linux, so the sheets find a platform class in either case.
 */
const platformClass = () => `platform-${platformOf(navigator.userAgent) ?? 'linux'}`;

function useBodyClass(name: string, isOn: boolean): void {
  useEffect(() => {
    // Nothing to undo here: when isOn turns false, the cleanup of the former run has already
    // removed the class.
    if (!isOn) return;
    document.body.classList.add(name);
    return () => document.body.classList.remove(name);
  }, [name, isOn]);
}
