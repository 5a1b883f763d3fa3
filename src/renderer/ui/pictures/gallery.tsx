/*
 * Offers the pictures on `window.gallery`, so that a script can list them and have one drawn by
 * name. Drawing makes the picture anew, renders it in a frame, lets its `act` run, and returns the
 * sizes to take it in.
 */
import { createRoot } from 'react-dom/client';
import '../kit/look/look';
import '@fontsource-variable/inter/opsz.css';
import '../../../engine/slide-faces.css';
import { frameView } from '../testing/view-frame';
import { pictures } from './all';
import type { Picture, Pictures } from './picture';

declare global {
  interface Window {
    /** For the script that takes the pictures: every name with its sizes, and a way to draw one. */
    readonly gallery: {
      readonly names: readonly string[];
      draw(name: string): Promise<NonNullable<Picture['sizes']>>;
    };
  }
}

const SIZES = [
  [1280, 800],
  [1000, 640],
] as const;

/**
 * Keys join file and state: `empty` in `../playlists/list.pictures.tsx` becomes `list-empty`.
 * Folders are left out, so file names have to differ between them.
 */
const all = new Map<string, Pictures[string]>(
  Object.entries(pictures).flatMap(([path, states]) => {
    const screen = /([^/]+)\.pictures\.tsx$/.exec(path)?.[1];
    return Object.entries(states).map(([name, make]) => [`${screen}-${name}`, make] as const);
  }),
);

async function draw(name: string) {
  const make = all.get(name);
  const page = document.getElementById('root');
  if (!make || !page) throw new Error(`There is no picture ${name}`);
  const { view, act, sizes = SIZES, ...options } = make();
  const { framed, ...frame } = frameView(view, options);
  createRoot(page).render(framed);
  // `act` needs a page that is already drawn, and what it changes has to settle again.
  await settled();
  await act?.(page, frame);
  await settled();
  return sizes;
}

/** Faces and pictures are there, and nothing moves any more. */
async function settled(): Promise<void> {
  // React renders after `render` has returned; the pause lets fonts, images and animations appear
  // before they are waited for.
  await new Promise((resolve) => setTimeout(resolve, 120));
  await document.fonts.ready;
  await Promise.all([...document.images].map((image) => image.decode().catch(() => undefined)));
  await Promise.all(
    document.getAnimations().map(({ finished, effect }) => isEndless(effect) || finished.catch(() => undefined)),
  );
}

/**
 * An endless animation never finishes, and waiting for it would hang the drawing.
 */
const isEndless = (effect: AnimationEffect | null) => effect?.getTiming().iterations === Number.POSITIVE_INFINITY;

Object.defineProperty(window, 'gallery', { value: { names: [...all.keys()].sort(), draw } });
