/*
 * Checks as one chain where a fitted picture lies on the stage and which label style follows from
 * it, without a browser.
 */
import { expect, it } from 'vitest';
import { labelStyle } from './licence-label';
import { mediaRect, type Size } from './media-rect';

const size = (width: number, height: number): Size => ({ width, height });
const stage = size(1920, 1080);

// For the 4:3 picture, 1920 × 0.0115 gives 22.1px, and 240 + 1440 × 0.12 gives 413px from the
// left. The small stage would get 9.2px and is held at 10, the large one 29.4px and is held at 26.
it.each([
  ['a 4:3 picture', stage, size(1440, 1080), [1440, 1080, 240, 0], ['22.1px', '413px', '5px', '13px 19px', '346px']],
  ['a colour', size(1280, 720), null, [1280, 720, 0, 0], ['14.7px', '154px', '4px', '9px 13px', '307px']],
  ['a wide picture', stage, size(1920, 800), [1920, 800, 0, 140], ['22.1px', '230px', '144px', '13px 19px', '461px']],
  ['a small stage', size(800, 450), size(16, 9), [800, 450, 0, 0], ['10.0px', '96px', '2px', '6px 9px', '192px']],
  ['a large stage', size(2560, 1440), null, [2560, 1440, 0, 0], ['26.0px', '307px', '7px', '16px 22px', '614px']],
])('lies under the logo of %s', (_, container, natural, rect, style) => {
  const { width, height, left, bottom } = mediaRect(container, natural);
  expect([width, height, left, bottom]).toEqual(rect);
  const label = labelStyle(container, natural);
  expect([label.fontSize, label.left, label.bottom, label.padding, label.maxWidth]).toEqual(style);
});
