import {
  type PictureSize,
  type TextOverlay,
  textBoxStyle,
  textOverlayStyle,
  textStageStyle,
} from '../../../../shared/slides/look/text-overlay';

/** A slide's words over its picture, as the room sees them; they belong in a `qx-poster`. */
export const SlideWords = ({
  overlay,
  picture = null,
}: {
  readonly overlay: TextOverlay;
  /** The size of the picture that they belong to, in any unit. */
  readonly picture?: PictureSize | null;
}) => (
  <div style={textStageStyle}>
    <div style={textBoxStyle(picture)}>
      <div style={textOverlayStyle(overlay)}>{overlay.text_content}</div>
    </div>
  </div>
);
