import { type MediaHTMLAttributes, type ReactEventHandler, useEffect, useRef, useState } from 'react';
import { useOptionalShellApi } from '../../../window/shell-api';
import { useLatest } from '../../../window/tools/use-latest';
import { isAsRecorded, type PreviewOutput, readPreviewOutput, routePreview } from './preview-output';

export interface PreviewMediaProps extends MediaHTMLAttributes<HTMLMediaElement> {
  readonly kind: 'video' | 'audio';
  readonly src: string;
  readonly poster?: string | undefined;
  /** Its two channels carry the band and the vocals. */
  readonly splitTrack?: boolean;
  /** Told the element while there is one. */
  readonly mediaRef?: ((element: HTMLMediaElement | null) => void) | undefined;
}

/** A film or a sound that plays within a card, and sounds where the room's speakers are set up to be. */
export function PreviewMedia({ splitTrack = false, ...media }: PreviewMediaProps) {
  const api = useOptionalShellApi();
  const [output, setOutput] = useState<PreviewOutput | null>(null);
  useEffect(() => {
    let wanted = true;
    const getSetting = api?.store.get ?? (async () => undefined);
    readPreviewOutput(getSetting, splitTrack).then((read) => wanted && setOutput(read));
    return () => {
      wanted = false;
    };
  }, [api, splitTrack]);
  return output && <PlacedMedia key={media.src} output={output} {...media} />;
}

function PlacedMedia({
  kind: Media,
  output,
  mediaRef,
  onError,
  ...rest
}: Omit<PreviewMediaProps, 'splitTrack'> & { readonly output: PreviewOutput }) {
  const isRemote = rest.src.startsWith('https:');
  const [isPlain, setIsPlain] = useState(isAsRecorded(output));
  const element = useRef<HTMLVideoElement & HTMLAudioElement>(null);
  const tell = useLatest(mediaRef);

  // An element that was given to a graph once can't be taken out of it: a new one takes its place.
  useEffect(() => {
    const playing = element.current;
    if (!playing) return;
    const close = isPlain ? null : routePreview(playing, output);
    // Where the device has gone meanwhile, it plays on the one that sounds by default.
    if (isPlain && output.sinkId) playing.setSinkId(output.sinkId).catch(() => undefined);
    tell.current?.(playing);
    return () => {
      playing.pause();
      tell.current?.(null);
      close?.();
    };
  }, [isPlain, output, tell]);

  /** A server that doesn't let its sound be placed still lets it be heard. */
  const failed: ReactEventHandler<HTMLMediaElement> = (event) => {
    if (isRemote && !isPlain) setIsPlain(true);
    else onError?.(event);
  };
  return (
    <Media
      key={String(isPlain)}
      ref={element}
      autoPlay
      {...rest}
      crossOrigin={isRemote && !isPlain ? 'anonymous' : undefined}
      onError={failed}
    />
  );
}
