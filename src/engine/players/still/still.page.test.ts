/*
 * Checks the still players and their text overlay in a real page, where layout, image loading and
 * computed styles can be measured. The tests share one page, and each makes its own slots in it.
 * The functions given to `evaluate` run in that page with the test module's exports; they hand
 * back plain facts, which are then compared out here.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openRealPage, type RealPage } from '../../testing/real-page';

/**
 * Only the type is imported here; the module itself is loaded in the page, from the URL below.
 */
let real: RealPage<typeof import('./testing/still-page')>;

beforeAll(async () => {
  real = await openRealPage(new URL('./testing/still-page.ts', import.meta.url));
});
afterAll(() => real.close());

it('shows a picture in its slot, fitted as stored', async () => {
  const shown = await real.module.evaluate(async ({ createImagePlayer, ...page }) => {
    const { container, context } = page.createSlot(640, 360);
    const player = createImagePlayer(context);
    const events = page.eventsOf(player);
    const slide = page.preparedSlide({ mediaUrl: page.pictureOf(300, 200), title: 'Harbour', imageFit: 'cover' });
    await player.prepare(slide, context);
    await player.preload();
    const image = container.querySelector('img');
    const { objectFit } = getComputedStyle(image ?? container);
    // The picture is 300 by 200, yet its element fills the whole slot; `cover` decides how the
    // picture lies within it.
    const facts = [image?.className, image?.alt, objectFit, ...page.placeOf(image)];
    // Teardown comes before the children are counted: the slot must be left empty.
    player.teardown();
    return { events, facts, left: container.childElementCount };
  });
  expect(shown).toEqual({
    events: [{ width: 300, height: 200 }],
    facts: ['playback-image', 'Harbour', 'cover', 0, 0, 640, 360],
    left: 0,
  });
});

it('shows a camera’s photo at the size of the screen, so that it takes no time once it is on air', async () => {
  const { events, screenHeight } = await real.module.evaluate(async ({ createImagePlayer, ...page }) => {
    const { context } = page.createSlot(640, 360);
    const player = createImagePlayer(context);
    const events = page.eventsOf(player);
    await player.prepare(page.preparedSlide({ mediaUrl: page.photoOf(8400, 2800) }), context);
    await player.preload();
    player.teardown();
    return { events, screenHeight: screen.height };
  });
  // The photo is 8400 by 2800, three times as wide as high, so at a screen height of 1080 it is
  // told as 3240 by 1080.
  expect(events).toEqual([{ width: 3 * screenHeight, height: screenHeight }]);
});

// A slide without an address and one with unreadable data must end alike: one error, one warning,
// and a clock that runs.
it.each([null, 'data:image/png,broken'])('says that a picture is broken, and plays on: %s', async (mediaUrl) => {
  const told = await real.module.evaluate(async ({ createImagePlayer, ...page }, mediaUrl) => {
    const { container, log, context } = page.createSlot(640, 360);
    const player = createImagePlayer(context);
    const events = page.eventsOf(player);
    await player.prepare(page.preparedSlide({ mediaUrl }), context);
    // Must settle although the picture failed, or the test would hang here.
    await player.preload();
    await player.start(3);
    // `visibilityProperty` makes an element with hidden visibility count as unseen, though it
    // still has its place in the slot.
    const seen = container.querySelector('img')?.checkVisibility({ visibilityProperty: true });
    return { events, lines: log.lines, plays: player.time().currentSec >= 3, seen };
  }, mediaUrl);
  expect(told).toEqual({
    events: ['This image could not be displayed.'],
    lines: [{ level: 'warn', name: 'engine.image.load-failed', payload: { slideId: 'slide-1', fit: 'contain' } }],
    plays: true,
    seen: false,
  });
});

it('ends the wait for a picture that leaves before it has loaded', async () => {
  const events = await real.module.evaluate(async ({ createImagePlayer, ...page }) => {
    const { context } = page.createSlot(640, 360);
    const player = createImagePlayer(context);
    const events = page.eventsOf(player);
    await player.prepare(page.preparedSlide({ mediaUrl: page.pictureOf(300, 200) }), context);
    // Taken before the teardown and awaited after it: removing the picture must settle this
    // promise, or whoever preloads would wait for good.
    const loaded = player.preload();
    player.teardown();
    await loaded;
    return events;
  });
  expect(events).toEqual([]);
});

// #102030 is 16, 32, 48 in decimal. No colour gives black, and a transparent background wins over
// a colour that is set.
it.each([
  [{ backgroundColor: '#102030' }, 'rgb(16, 32, 48)'],
  [{ backgroundColor: null }, 'rgb(0, 0, 0)'],
  [{ backgroundColor: '#102030', transparentBackground: true }, 'rgba(0, 0, 0, 0)'],
])('fills its slot: %j', async (changes, colour) => {
  const shown = await real.module.evaluate(async ({ createColourPlayer, ...page }, changes) => {
    const { container, context } = page.createSlot(640, 360);
    await createColourPlayer(context).prepare(page.preparedSlide(changes), context);
    const fill = container.firstElementChild ?? container;
    return [fill.className, getComputedStyle(fill).backgroundColor, ...page.placeOf(fill)];
  }, changes);
  expect(shown).toEqual(['playback-background', colour, 0, 0, 640, 360]);
});

it("keeps the words within the picture's own shape, at its size, as the slot is resized", async () => {
  const places = await real.module.evaluate(async ({ createTextPlayer, createImagePlayer, ...page }) => {
    const { container, context } = page.createSlot(1000, 1000);
    const player = createTextPlayer(context, createImagePlayer(context));
    const slide = page.preparedSlide({
      mediaUrl: page.pictureOf(1920, 1080),
      imageFit: 'cover',
      textContent: 'Welcome',
    });
    await player.prepare(slide, context);
    const box = container.querySelector('.playback-text-fit');
    const words = container.querySelector('.playback-text-overlay') ?? container;
    // Before the picture has loaded its shape is unknown, so the box still takes up the whole
    // slot.
    const loading = page.placeOf(box);
    await player.preload();
    const loaded = [...page.placeOf(box), Number.parseFloat(getComputedStyle(words).fontSize)];
    // Goes from a slot that is too high for the picture to one that is too wide, so that the other
    // side sets the limit.
    Object.assign(container.style, { width: '2000px', height: '540px' });
    const resized = [...page.placeOf(box), Number.parseFloat(getComputedStyle(words).fontSize)];
    // This `player` is the field of the error, not the player above. It names the inner player,
    // since the text player passes the refusal on.
    const refusal = await player.seek(4).catch(({ player }) => player);
    player.teardown();
    return { loading, loaded, resized, refusal, left: container.childElementCount };
  });
  // At 1000 wide the 16:9 box is 562.5 high, with (1000 - 562.5) / 2 = 218.75 above it. At 540
  // high it is 960 wide, with (2000 - 960) / 2 = 520 beside it. The letters are a thirtieth of the
  // box's width: 33.33 and then 32.
  expect(places).toEqual({
    loading: [0, 0, 1000, 1000],
    loaded: [0, 218.75, 1000, 562.5, expect.closeTo(33.33, 1)],
    resized: [520, 0, 960, 540, expect.closeTo(32, 1)],
    refusal: 'ImagePlayer',
    left: 0,
  });
});

it('draws nothing over a slide without words', async () => {
  const drawn = await real.module.evaluate(({ createTextPlayer, createColourPlayer, ...page }) =>
    Promise.all(
      [null, '', '  '].map(async (textContent) => {
        const { container, context } = page.createSlot(640, 360);
        const player = createTextPlayer(context, createColourPlayer(context));
        await player.prepare(page.preparedSlide({ textContent }), context);
        return container.childElementCount;
      }),
    ),
  );
  // The colour's div is one child. Text made only of spaces still counts as words and adds a
  // second.
  expect(drawn).toEqual([1, 1, 2]);
});

it('gives words the same share of a line on a card as in the room', async () => {
  const [card = 0, room = 0] = await real.module.evaluate(async ({ createTextOverlayElement, ...page }) => {
    page.ensureStyles(document, 'faces', page.faces);
    // The face must be there before anything is measured, or the widths would be those of a
    // fallback font.
    await document.fonts.load('1em Inter');
    // Both slots are 16:9, 240 by 135 and 1920 by 1080, and each width is divided by its slot's,
    // which leaves a share that can be compared.
    return [240, 1920].map((width) => {
      const { container } = page.createSlot(width, (width * 9) / 16);
      container.style.containerType = 'inline-size';
      const words = createTextOverlayElement(page.preparedSlide({ textContent: 'Thank you all for coming' }));
      if (!words) throw new Error('No words');
      container.append(words);
      // A range measures the letters themselves; the element's own box could be wider than its
      // text.
      const letters = document.createRange();
      letters.selectNodeContents(words);
      return letters.getBoundingClientRect().width / width;
    });
  });
  // Two digits allow a difference of less than 0.005 of the slot's width.
  expect(card).toBeCloseTo(room, 2);
});

it('lays words out as chosen, and takes nothing that it does not know', async () => {
  const laid = await real.module.evaluate(({ createTextOverlayElement, ...page }) => {
    const { container } = page.createSlot(1920, 1080);
    // Makes the slot the container against which container query units in the words are measured.
    container.style.containerType = 'inline-size';
    const styleOf = (changes: Parameters<typeof page.preparedSlide>[0]) => {
      const words = createTextOverlayElement(page.preparedSlide({ textContent: '<b>One</b>\n\nThree', ...changes }));
      if (!words) throw new Error('No words');
      // Replaces the words before, so that only one set is in the slot when it is measured.
      container.replaceChildren(words);
      const { color, fontFamily, fontSize, textAlign, lineHeight, paddingTop } = getComputedStyle(words);
      const [, top = 0, , height = 0] = page.placeOf(words);
      // Padding is taken off above and below, and the rest is counted in line heights: 'One', the
      // empty line and 'Three' make 3.
      const lines = (height - 2 * Number.parseFloat(paddingTop)) / Number.parseFloat(lineHeight);
      return {
        color,
        fontFamily,
        fontSize: Math.round(Number.parseFloat(fontSize)),
        textAlign,
        lines,
        middle: top + height / 2,
        top,
      };
    };
    const plain = styleOf({});
    // The fields are worked out in order, so `markup` looks at the words drawn last. Their text
    // holds a b tag, which must stay text and not become an element.
    return {
      plain,
      chosen: styleOf({
        textFontColor: '#aB1020',
        textFontFamily: 'Dancing Script',
        textFontSize: 100,
        textAlignment: 'right',
        textVerticalAlignment: 'top',
      }),
      bottom: styleOf({ textVerticalAlignment: 'bottom' }).middle > plain.middle,
      sizes: [0, 5, 500].map((textFontSize) => styleOf({ textFontSize }).fontSize),
      unknown: styleOf({
        textFontColor: 'red',
        textFontFamily: 'Inter"; color: red',
        textAlignment: 'justify',
        textVerticalAlignment: 'center',
      }),
      shortColour: styleOf({ textFontColor: '#fff0' }).color,
      markup: container.querySelector('b') !== null,
    };
  });
  // What a slide gets when it chooses nothing: 64px letters in the middle of the slot, at 1080 / 2
  // = 540.
  const plain = {
    color: 'rgb(255, 255, 255)',
    fontFamily: 'Inter, sans-serif',
    fontSize: 64,
    textAlign: 'center',
    lines: expect.closeTo(3, 1),
    middle: expect.closeTo(540, 0),
    top: expect.any(Number),
  };
  // Size 0 counts as not chosen and gives 64, while 5 is raised to 12 and 500 lowered to 200. A
  // colour name, a four-digit colour, or a font or alignment outside the known ones falls back to
  // the plain look.
  expect(laid).toEqual({
    plain,
    chosen: {
      ...plain,
      color: 'rgb(171, 16, 32)',
      fontFamily: '"Dancing Script", sans-serif',
      fontSize: 100,
      textAlign: 'right',
      middle: expect.any(Number),
      top: 0,
    },
    bottom: true,
    sizes: [64, 12, 200],
    unknown: plain,
    shortColour: 'rgb(255, 255, 255)',
    markup: false,
  });
});
