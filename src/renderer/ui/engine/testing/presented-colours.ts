/*
 * Records a page through the DevTools screencast while an action runs, then reads one pixel out of
 * each recorded frame. The frames are gathered as base64 PNGs in the test process and decoded
 * afterwards inside the page, which has the image decoder and canvas.
 */
import type { Page } from 'playwright-core';

export type Colour = readonly [red: number, green: number, blue: number];

/** The colour at one point of every frame that the page presents while `act` runs. */
export async function presentedColours(
  page: Page,
  [x, y]: readonly [x: number, y: number],
  act: () => Promise<unknown>,
): Promise<Colour[]> {
  const session = await page.context().newCDPSession(page);
  const frames: string[] = [];
  // Listens before the screencast starts, so that the first frame isn't missed. Each frame is
  // acknowledged, since Chromium holds back further ones otherwise.
  session.on('Page.screencastFrame', ({ data, sessionId }) => {
    frames.push(data);
    // The last frame may come when nobody looks any more.
    session.send('Page.screencastFrameAck', { sessionId }).catch(() => undefined);
  });
  await session.send('Page.startScreencast', { format: 'png' });
  await act();
  await session.send('Page.stopScreencast');
  await session.detach();

  // The callback runs in the browser and sees nothing of this module's scope, so the frames and
  // the point are passed in as its argument.
  return page.evaluate(
    async ({ frames, x, y }) => {
      const colours: Colour[] = [];
      for (const frame of frames) {
        const bytes = await fetch(`data:image/png;base64,${frame}`);
        const picture = await createImageBitmap(await bytes.blob());
        const canvas = new OffscreenCanvas(1, 1).getContext('2d');
        // Shifting the picture by the point puts that pixel on the canvas's only one: for x = 640,
        // y = 360 it is drawn from -640, -360.
        canvas?.drawImage(picture, -x, -y);
        const [red = 0, green = 0, blue = 0] = canvas?.getImageData(0, 0, 1, 1).data ?? [];
        colours.push([red, green, blue]);
      }
      return colours;
    },
    { frames, x, y },
  );
}
