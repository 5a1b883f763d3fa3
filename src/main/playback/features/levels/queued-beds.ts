import type { GroupBackground, GroupBed, PreparedSlide } from '../../../../shared/playback/prepared-slide';
import type { SessionForFeatures, SessionInView } from '../../session/ports/features';
import { changeSlides } from '../change-slides';

/** The bed of the slideshow that a slide belongs to; null for any other slide. */
export function bedOf(slide: PreparedSlide | undefined): { readonly groupId: string; readonly bed: GroupBed } | null {
  if (!slide?.isGroupChild || !slide.groupId || slide.slideType === 'group') return null;
  const bed = slide.groupBackground?.audio;
  return bed ? { groupId: slide.groupId, bed } : null;
}

/** The slide that a running crossfade brings. */
export function incomingSlide({ slides, crossfade }: SessionInView): PreparedSlide | undefined {
  return crossfade ? slides[crossfade.targetIndex] : undefined;
}

/** Changes the bed of a slideshow in its queued slides, in all of them or in those asked for. */
export function changeBed(
  session: SessionForFeatures,
  groupId: string,
  changed: (bed: GroupBed) => GroupBed,
  isAskedFor: (index: number) => boolean = () => true,
): void {
  // Thousands of pictures share one background.
  const known = new Map<GroupBackground, GroupBackground>();
  changeSlides(session, (slide, index) => {
    if (slide.groupId !== groupId || slide.slideType === 'group' || !slide.isGroupChild) return slide;
    const { groupBackground } = slide;
    if (!groupBackground?.audio || !isAskedFor(index)) return slide;
    const background = known.get(groupBackground) ?? { ...groupBackground, audio: changed(groupBackground.audio) };
    known.set(groupBackground, background);
    return { ...slide, groupBackground: background };
  });
}
