import { type TextOverlay, textOverlayStyle } from '../../../../shared/slides/look/text-overlay';

/** A slide's words over its picture, as the room sees them; they belong in a `qx-poster`. */
export const SlideWords = ({ overlay }: { readonly overlay: TextOverlay }) => (
  <div style={textOverlayStyle(overlay)}>{overlay.text_content}</div>
);
