import { useEffect, useState } from 'react';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { createSlidePreview, type SlidePreview, type SlidePreviewPorts } from '../../window/previews/slide-preview';
import { useLatest } from '../../window/tools/use-latest';
import { usePreviewStage } from './stage/use-preview-stage';

/** The preview of the slide that a panel shows. `onMoved` stores what was moved of it, also once another one is shown. */
export function useSlidePreview(slide: PreparedSlide | null, onMoved: SlidePreviewPorts['onMoved']): SlidePreview {
  const ports = usePreviewStage();
  const latest = useLatest(onMoved);
  const [preview] = useState(() =>
    createSlidePreview({ ...ports, onMoved: (slideId, columns) => latest.current(slideId, columns) }),
  );
  useEffect(() => preview.follow(), [preview]);
  useEffect(() => preview.show(slide), [preview, slide]);
  return preview;
}
