import type { Page } from 'playwright-core';

export type Colour = readonly [red: number, green: number, blue: number];

/** The colour at one point of every frame that the page presents while `act` runs. */
export async function presentedColours(
  page: Page,
  point: readonly [x: number, y: number],
  act: () => Promise<unknown>,
): Promise<Colour[]> {
  return (await presentedFrames(page, point, act)).map(({ colour }) => colour);
}

/** The same with how long each frame was to be seen. A page presents none while nothing changes. */
export async function presentedFrames(
  page: Page,
  [x, y]: readonly [x: number, y: number],
  act: () => Promise<unknown>,
): Promise<{ readonly colour: Colour; readonly shownMs: number }[]> {
  const session = await page.context().newCDPSession(page);
  const frames: string[] = [];
  const times: number[] = [];
  session.on('Page.screencastFrame', ({ data, sessionId, metadata }) => {
    frames.push(data);
    times.push((metadata.timestamp ?? 0) * 1000);
    // The last frame may come when nobody looks any more.
    session.send('Page.screencastFrameAck', { sessionId }).catch(() => undefined);
  });
  // It begins with what is on the screen, where a busy computer may still have the test before.
  await session.send('Page.captureScreenshot');
  await session.send('Page.startScreencast', { format: 'png' });
  await act();
  await session.send('Page.stopScreencast');
  await session.detach();

  const colours = await page.evaluate(
    async ({ frames, x, y }) => {
      const colours: Colour[] = [];
      for (const frame of frames) {
        const bytes = await fetch(`data:image/png;base64,${frame}`);
        const picture = await createImageBitmap(await bytes.blob());
        const canvas = new OffscreenCanvas(1, 1).getContext('2d');
        canvas?.drawImage(picture, -x, -y);
        const [red = 0, green = 0, blue = 0] = canvas?.getImageData(0, 0, 1, 1).data ?? [];
        colours.push([red, green, blue]);
      }
      return colours;
    },
    { frames, x, y },
  );
  return colours.map((colour, at) => ({
    colour,
    shownMs: (times[at + 1] ?? Number.POSITIVE_INFINITY) - (times[at] ?? 0),
  }));
}
