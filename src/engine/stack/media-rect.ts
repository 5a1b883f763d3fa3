export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Where a picture lies in its container, in pixels from the left and bottom edges. */
export interface MediaRect extends Size {
  readonly left: number;
  readonly bottom: number;
}

/** The place of a picture that is fitted whole and centred; the whole container without a picture. */
export function mediaRect(container: Size, natural: Size | null): MediaRect {
  if (!natural?.width || !natural.height || container.width <= 0 || container.height <= 0) {
    return { width: container.width, height: container.height, left: 0, bottom: 0 };
  }
  const scale = Math.min(container.width / natural.width, container.height / natural.height);
  const width = natural.width * scale;
  const height = natural.height * scale;
  return { width, height, left: (container.width - width) / 2, bottom: (container.height - height) / 2 };
}

/** The natural size of the first video or picture in a container, once it is known. */
export function fittedNatural(container: ParentNode): Size | null {
  const media = container.querySelector<HTMLVideoElement | HTMLImageElement>('video, img');
  if (!media) return null;
  const size =
    media instanceof HTMLVideoElement
      ? { width: media.videoWidth, height: media.videoHeight }
      : { width: media.naturalWidth, height: media.naturalHeight };
  return size.width > 0 ? size : null;
}
