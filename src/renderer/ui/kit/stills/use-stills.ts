import { useEffect } from 'react';
import { useStore } from 'zustand';
import type { ShownBackground } from '../../../../shared/slides/look/song-background';
import { useFileRow } from '../../window/downloads/use-file-row';
import { type BackgroundSource, backgroundStillSource } from './background-source';
import { type StillKind, stillKey, stills } from './stills';

type Optional = string | null | undefined;

/** The still of a file, or null until it is there. Without an address it is only shown, never taken. */
function useStill(kind: StillKind, fileId: Optional, url: Optional): string | null {
  const key = stillKey(kind, fileId ?? '');
  const held = useStore(stills.held, (all) => all[key]);
  useEffect(() => {
    if (fileId && url) void stills.request(kind, fileId, url);
  }, [kind, fileId, url]);
  return held ?? null;
}

export const useVideoPoster = (fileId: Optional, url: Optional) => useStill('poster', fileId, url);
export const useCapturedPoster = (fileId: Optional) => useStill('poster', fileId, null);

export function useAudioLength(fileId: Optional, url: Optional): void {
  useEffect(() => {
    if (fileId && url) void stills.request('sound', fileId, url);
  }, [fileId, url]);
}

/** A background's picture. A list of many takes none itself: `capture: false`. */
function useSourceStill(
  fileId: Optional,
  source: BackgroundSource | null | 'pending',
  { capture = true }: { readonly capture?: boolean } = {},
): string | null {
  const known = source === 'pending' ? null : source;
  const taken = useStill(
    'background',
    source === 'pending' || known?.video ? fileId : null,
    capture ? known?.video : null,
  );
  return taken ?? known?.still ?? null;
}

/** How a song's background looks: a picture, or a colour. */
export function useBackgroundLook(
  background: ShownBackground | null,
  { capture = true }: { readonly capture?: boolean } = {},
): { readonly posterUrl: string | null; readonly fill: string | null } {
  const fileId = background && background.type !== 'color' ? background.fileId : null;
  const read = useFileRow(fileId);
  const source = read ? backgroundStillSource(read.file) : 'pending';
  const posterUrl = useSourceStill(fileId, fileId ? source : null, { capture });
  return { posterUrl, fill: background?.type === 'color' ? background.id : null };
}
