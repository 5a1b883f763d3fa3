import type { PreparedSlide } from '../../../../../shared/playback/prepared-slide';

/** What the presenter is to know: of the whole slideshow first, then of the slide. */
export function presenterNotesOf(slide: PreparedSlide | null): string {
  const notes = [slide?.groupNotes, slide?.presenterNotes].map((note) => note?.trim()).filter(Boolean);
  return [...new Set(notes)].join('\n\n');
}
