import { numberOrNull, recordOf, textOrNull } from '../../../../shared/values/json';

/** The text over a slide, from the columns that a slide and an automatic pad both store it in. */
export function textFacts(stored: unknown) {
  const text = recordOf(stored);
  return {
    textContent: textOrNull(text.text_content),
    textFontSize: numberOrNull(text.text_font_size),
    textFontColor: textOrNull(text.text_font_color),
    textFontFamily: textOrNull(text.text_font_family),
    textAlignment: textOrNull(text.text_alignment),
    textVerticalAlignment: textOrNull(text.text_vertical_alignment),
  };
}
