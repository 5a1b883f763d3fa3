/*
 * Feeds single stored slides to prepareStoredSlide and checks what comes out: address, media type,
 * title, sound, backdrop, licence line and the settings of a slideshow. A case states just the
 * fields it is about, and the prepared helper fills in the rest and supplies a plain preparation
 * unless the case brings its own. The tables rely on precedence, so many rows set several sources
 * at once to show which one wins.
 */
import { describe, expect, it } from 'vitest';
import type { SlideDocument } from '../../../../shared/slides/document';
import { namedFile, onlySlide, preparation } from '../../testing/preparation';
import type { Preparation, StoredSlide } from './slide-input';
import { prepareStoredSlide } from './stored-slide';

/**
 * The default preparation is built anew for each call, so cases share nothing through it.
 */
const prepared = (slide: Partial<StoredSlide>, given: Preparation = preparation()) =>
  prepareStoredSlide(onlySlide(slide), given);

const colour = (color: string | null): SlideDocument => ({ visual: { kind: 'color', color } });
/**
 * The sound comes from the film's own picture track, so the slide has one file, 'film', and
 * nothing is drawn behind it.
 */
const film: SlideDocument = {
  visual: { kind: 'video', file_id: 'film' },
  audio: { primary: { source: 'visual' } },
};
/**
 * The space and the # are there on purpose: the address has to carry them as %20 and %23, since a
 * bare # would start a fragment and cut the path short.
 */
const held = { localPath: '/media/Film #1.mp4', fileStatus: 'completed' };

describe('the address of the media', () => {
  // With the same path each time, the status decides: 'completed' gives a file address,
  // 'downloading' gives null as no copy is kept. A colour gives null even with a completed file.
  it.each([
    ['a file that is here', { layers: film, ...held }, 'file:///media/Film%20%231.mp4'],
    ['a file that is still on its way', { layers: film, ...held, fileStatus: 'downloading' }, null],
    ['a colour, whatever file it has', { layers: colour('#000000'), ...held }, null],
  ])('of %s', (_slide, slide, mediaUrl) => expect(prepared(slide).mediaUrl).toBe(mediaUrl));

  it('of a file whose old copy stays while the new one is fetched', () => {
    // The kept copy is found by file id, and the address names that id too. Neither old.mp4 nor
    // new.mp4 shows up in it.
    const given = preparation({ keptCopy: (fileId) => (fileId === 'film' ? '/media/old.mp4' : null) });
    const slide = { layers: film, localPath: '/media/new.mp4', fileStatus: 'downloading' };
    expect(prepared(slide, given).mediaUrl).toBe('qxmedia://play/film');
  });
});

describe('the media type', () => {
  // The stored type wins over the extension ('stems' stays although the file is an mp3), the
  // extension is matched in capitals as well, and 'video' is the last resort for a slide that has
  // a file.
  it.each([
    ['as stored', { layers: film, mediaType: 'stems', extension: 'mp3' }, 'stems'],
    ['by the extension', { layers: film, extension: 'MP3' }, 'audio'],
    ['of a file that tells nothing', { layers: film, extension: 'xyz' }, 'video'],
    ['of a colour', { layers: colour('#000000') }, null],
  ])('%s', (_source, slide, mediaType) => expect(prepared(slide).mediaType).toBe(mediaType));
});

describe('the title', () => {
  const product = { productTitle: 'Harbour', variantTitle: 'Live', fileTitle: 'harbour.mp4' };
  // Text in the document is what brings the prefix in; the picture beneath stays as it was.
  const words = (layers: SlideDocument) => ({ ...layers, text: { text_content: 'Welcome' } });

  // An empty product title counts as no product, even with a variant beside it, so the file title
  // is next. 'Textbook' still gets its prefix, since sharing the first letters is not enough,
  // while 'TEXT: notices' is recognised in capitals and left alone.
  it.each([
    ["the operator's own", { layers: film, customTitle: 'Opening', ...product }, 'Opening'],
    ['the product with its variant', { layers: film, ...product }, 'Harbour — Live'],
    ['the file, without a product', { layers: film, ...product, productTitle: '' }, 'harbour.mp4'],
    ['the name of a colour', { layers: colour('#1a1a2e') }, 'Background: Midnight'],
    ['the colour itself, without a name', { layers: colour('#123456') }, 'Background: #123456'],
    ['none', { layers: colour(null) }, 'Untitled'],
    ['of a picture with words', { layers: words(film), customTitle: 'Textbook' }, 'Text + Textbook'],
    ['that names its words already', { layers: words(film), customTitle: 'TEXT: notices' }, 'TEXT: notices'],
  ])('is %s', (_kind, slide, title) => expect(prepared(slide).title).toBe(title));
});

it('reads what cannot be read as its default', () => {
  const layers = {
    ...film,
    legacy: { volume: 'loud', playback_rate: Number.NaN, start_time_seconds: '', image_fit: '', loop_media: 'yes' },
  };
  // Each bad value has to become null before the default can apply: `??` would let NaN and the
  // empty string through as they are.
  expect(prepared({ layers })).toMatchObject({
    volume: 1,
    playbackRate: 1,
    startTime: 0,
    imageFit: 'contain',
    loop: false,
  });
});

describe('a film that took the place of one in another key', () => {
  // Key, split, right volume and rate all differ from their defaults, so a setting that is wrongly
  // kept or wrongly dropped shows up.
  const sung: SlideDocument = {
    ...film,
    audio: { primary: { source: 'visual', key_offset: -2, split: { enabled: true, left: 1, right: 0 } } },
    timing: { policy: 'media', rate: 0.9 },
  };
  const asRecorded = { splitTrack: false, leftVolume: 1, rightVolume: 1, keyOffset: 0, playbackRate: 1 };

  // The stock film is known by its product id alone here, as its access type is null.
  it.each([
    ["the operator's own, sounds as recorded", { accessType: 'user_media' }, asRecorded],
    ['from the stock library, does so too', { accessType: null, productId: 'stock_morning' }, asRecorded],
    [
      'from the store, has its settings',
      { accessType: 'store' },
      { splitTrack: true, rightVolume: 0, keyOffset: -2, playbackRate: 0.9 },
    ],
  ] as const)('%s', (_film, file, sound) => expect(prepared({ layers: sung, ...file })).toMatchObject(sound));
});

describe('what is drawn behind sound', () => {
  // The sound has a file of its own, which turns the visual into a backdrop. The seam of 2 seconds
  // comes back in the video's row and not in the picture's or the colour's.
  const track = (visual: SlideDocument): SlideDocument => ({
    visual,
    audio: { primary: { source: 'file', file_id: 'track', seam_crossfade_seconds: 2 } },
  });
  const picture = { kind: 'image', file_id: 'picture', fit: 'fill' };
  // Just this file can be looked up. 'waves' cannot, so its backdrop has an address made from the
  // id but neither title nor thumbnail.
  const still = namedFile({ fileId: 'picture', customTitle: 'Sea', filename: 'sea.jpg', thumbnailPath: '/cache/sea' });

  it.each([
    [
      'a picture with its name and still',
      track(picture),
      {
        kind: 'image',
        fit: 'fill',
        fileId: 'picture',
        mediaUrl: 'qxmedia://play/picture',
        title: 'Sea',
        thumbnailUrl: 'file:///cache/sea',
      },
    ],
    [
      'a video that is not here yet',
      track({ kind: 'video', file_id: 'waves' }),
      { kind: 'video', loopCrossfadeSec: 2, fileId: 'waves', mediaUrl: 'qxmedia://play/waves' },
    ],
    ['a colour', track({ kind: 'color', color: '#123456' }), { kind: 'color', colour: '#123456' }],
    ['nothing, where the picture is the slide', { visual: picture }, null],
  ])('is %s', (_kind, layers, backdrop) => {
    // The strict comparison also fails on a key that is present but undefined, so a backdrop has
    // to leave out what it doesn't know.
    expect(prepared({ layers }, preparation({}, [still])).audioBackdrop).toStrictEqual(backdrop);
  });
});

describe('the licence over a slide', () => {
  const given = (accessType: 'store' | 'stock') =>
    preparation({ licenceLine: 'CCLI # 1' }, [
      namedFile({ fileId: 'picture', localPath: '/media/picture.jpg', productId: 'product', accessType }),
    ]);
  const overPicture = {
    layers: {
      visual: { kind: 'image', file_id: 'picture' },
      audio: { primary: { source: 'file', file_id: 'track' } },
    },
    localPath: '/media/track.mp3',
    productId: 'user_media',
    accessType: 'user_media',
  } as const;

  // The third column is the access type of the picture. In the first two rows it is the opposite
  // of the slide's own, which proves that a film is judged by its own file; in the last two the
  // slide's own file never qualifies, so the picture decides.
  it.each([
    ['bought in the store', { layers: film, ...held, productId: 'product', accessType: 'store' }, 'stock', 'CCLI # 1'],
    ['from the stock library', { layers: film, ...held, productId: 'product', accessType: 'stock' }, 'store', null],
    ["the operator's own, before a picture from the store", overPicture, 'store', 'CCLI # 1'],
    ["the operator's own, before a stock picture", overPicture, 'stock', null],
  ] as const)('that is %s', (_slide, slide, picture, line) => {
    expect(prepared(slide, given(picture)).ccliOverlayText).toBe(line);
    // With the default preparation the same slides show no line, even those that qualify above.
    expect(prepared(slide).ccliOverlayText).toBeNull();
  });
});

it("keeps a slideshow's own settings on its row", () => {
  const layers = {
    visual: {
      kind: 'children',
      rotation: { each_seconds: 6, crossfade_seconds: 1.5, end_mode: 'timed', total_seconds: 600 },
      backdrop: { kind: 'video', file_id: 'waves', seam_crossfade_seconds: 3 },
    },
    audio: { background: { source: 'pool', pool: { theme: 'all' }, volume: 0.3, seam_crossfade_seconds: 5 } },
    text: { text_content: 'Welcome', text_font_size: 80 },
  };
  // The count of slides is not in the document; it comes in beside the slide.
  const input = { ...onlySlide({ layers, customTitle: 'Arrival' }), childCount: 3 };
  // Three crossfades sit in this document and must not be mixed up: 1.5 between the slides, 3 on
  // the backdrop and 5 on the sound. The row's groupId is its own id.
  expect(prepareStoredSlide(input, preparation())).toMatchObject({
    slideType: 'group',
    groupId: 'slide-1',
    groupIsEntry: true,
    isGroupChild: false,
    groupTitle: 'Arrival',
    groupChildCount: 3,
    groupEachSeconds: 6,
    groupEndMode: 'timed',
    groupTotalSeconds: 600,
    loopCrossfade: 1.5,
    textContent: 'Welcome',
    textFontSize: 80,
    groupBackground: {
      visual: { type: 'video', color: null, file_id: 'waves', fit: null, loop_crossfade_seconds: 3 },
      audio: { source: 'stock_pool', pool: { theme: 'all' }, volume: 0.3, crossfade_seconds: 5 },
    },
  });
  // An end mode that isn't known falls back to 'loop', and with neither backdrop nor bed the
  // background is null as a whole, not an object of nulls.
  const endless = { layers: { visual: { kind: 'children', rotation: { end_mode: 'someday' } } } };
  expect(prepared(endless)).toMatchObject({ groupEndMode: 'loop', groupBackground: null, loopCrossfade: 0 });
});
