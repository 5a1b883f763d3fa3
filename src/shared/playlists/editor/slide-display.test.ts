/*
 * Checks what the editor shows of a slide: titles, song cards, backdrops, preview sources, the
 * files it places, and a slideshow's settings, length and issues. Most cases build a row from the
 * few columns that matter and leave the rest to the helpers' defaults. Many compare with
 * toMatchObject, which ignores further fields of an object but still wants lists of the same
 * length.
 */
import { expect, it } from 'vitest';
import { slideshowConfig } from '../../slides/slideshow/healed-settings';
import { backgroundKind, backgroundName } from '../../songs/look/background-words';
import { connector, slideRow, slideRows, songView } from '../../testing/slide-rows';
import { wordsOf } from '../../words/wording';
import { audioBackgroundDisplay } from './backdrop-display';
import { slideFileIds } from './slide-files';
import { slideInCardPreviewSource, unmeasuredAudio, unpicturedVideo } from './slide-media';
import { cardTitle, childLabel, hasNoNameYet, slideDisplayTitle } from './slide-title';
import { computeSlideshowIssues } from './slideshow-issues';
import { slideshowDurationText, slideshowTotalSeconds } from './slideshow-length';
import { songCardDisplay } from './song-card';

// A file's title wins over words, and words on a colour win over its name. A renamed colour reads
// just "Background" here; slideDisplayTitle, below, is what gives its own title.
it.each<[string, Parameters<typeof slideRow>[0], string]>([
  ['a colour by its own name', { id: 'a', slide_type: 'background', background_color: '#8fbc8f' }, 'Background: Sage'],
  ['a renamed colour', { id: 'a', slide_type: 'background', custom_title: 'Prayers' }, 'Background'],
  ['words on a colour', { id: 'a', slide_type: 'background', text_content: 'Amen' }, 'Text + Background'],
  ['a file with words', { id: 'a', file_title: 'hall.jpg', text_content: 'Amen' }, 'hall.jpg'],
  ['a song', { id: 'a', slide_type: 'song', song: songView() }, 'Lanterns on the Hill'],
  ['nothing', { id: 'a' }, 'Untitled'],
])('titles the card of %s', (_, slide, title) => expect(cardTitle(slideRow(slide))).toBe(title));

it('knows a slide whose details are still to come', () => {
  expect(slideDisplayTitle(slideRow({ id: 'a', slide_type: 'background', custom_title: ' Prayers ' }))).toBe('Prayers');
  expect(hasNoNameYet(slideRow({ id: 'a' }))).toBe(true);
  expect(hasNoNameYet(slideRow({ id: 'a', slide_type: 'group' }))).toBe(false);
});

it('remembers a song that has gone by the poster it had, or by its title', () => {
  const look = { posterUrl: 'still.jpg', fill: null };
  // A null title is what marks the song as gone; the keepsake then supplies what the card still
  // knows.
  const gone = { title: null, fullMixAsked: true };
  const keepsake = { title: 'Lanterns', posterUrl: 'old.jpg' };
  // The list of pills must match in length, so a newer arrangement adds none beside "Review".
  expect(songCardDisplay(songView({ needsReview: true, newerArrangement: 'Band' }), look)).toMatchObject({
    posterText: { title: 'Lanterns on the Hill', author: 'Ruth Ellwood' },
    pills: [{ text: 'Motion' }, { text: 'Review' }],
  });
  // The remembered poster wins over the one in look, and no title is written over it.
  expect(songCardDisplay(songView({ ...gone, keepsake }), look)).toMatchObject({
    posterUrl: 'old.jpg',
    posterText: null,
    missing: true,
    pills: [{ text: 'Simple mix' }],
  });
  // With a background of its own, the song shows that look instead of the old poster, so the
  // remembered title is needed as words.
  const background = { type: 'color', id: '#000000', fileId: null };
  expect(songCardDisplay(songView({ ...gone, keepsake, background }), look)).toMatchObject({
    posterUrl: 'still.jpg',
    posterText: { title: 'Lanterns', author: null },
  });
});

it('names a song’s background by what somebody called it', () => {
  const named = (type: string, file: { custom_title: string | null; filename: string | null }) => {
    const name = backgroundName({ type, id: '#123abc', fileId: 'x' }, file);
    return name && wordsOf(name);
  };
  const clip = { custom_title: null, filename: ' clip.MOV ' };
  // The film is named by its file, without spaces and ending; the colour by its id in capitals. A
  // stock clip gets no name from its file.
  expect(['video', 'stock', 'color'].map((type) => named(type, clip))).toEqual(['clip', null, 'Custom #123ABC']);
  expect(named('image', { ...clip, custom_title: 'Welcome loop' })).toBe('Welcome loop');
  expect(backgroundKind({ type: 'stock', id: 'x', fileId: null }).text).toBe('Motion');
});

it('tells what lies behind a sound, and what has become of its file', () => {
  // A null status stands for a file that has no record, and isAskedFor for a download that was
  // requested before one exists. The cast lets a file with only the fields used here pass the type
  // check.
  const shown = (type: string, status: string | null, id = 'sea', isAskedFor = false) =>
    audioBackgroundDisplay(
      { audio_background_type: type, audio_background_id: id },
      {
        file: status === null ? null : ({ media_type: 'image', filename: 'sea.jpg', status } as never),
        isComing: status === 'downloading' || isAskedFor,
        hasFailed: false,
      },
      (colour) => `Background: ${colour}`,
    );
  expect(shown('image', 'completed')).toMatchObject({ title: { name: 'sea.jpg' }, pillText: 'Background Image' });
  expect(shown('image', 'downloading')).toMatchObject({ pillText: 'Downloading…', missing: false });
  // A paused download isn't coming, so it counts as missing although its record is there.
  expect(shown('image', 'paused')).toMatchObject({ pillText: 'Missing', missing: true });
  expect(shown('image', null)).toMatchObject({ title: { copy: 'File not found' }, missing: true });
  expect(shown('image', null, 'sea', true)).toMatchObject({ pillText: 'Downloading…', missing: false });
  expect(shown('color', null, '#1A1A2E')).toMatchObject({ fill: '#1A1A2E', pillText: 'Background Colour' });
  expect([shown('color', null, ''), shown('service_music', null)]).toEqual([null, null]);
});

it('previews from what is nearest, and reads only files of this computer', () => {
  const video = { id: 'a', media_type: 'video', file_id: 'film' } as const;
  // An endpoint for previews is taken before the local path.
  expect(slideInCardPreviewSource(slideRow({ ...video, preview_endpoint: 'item/1', local_path: '/f.mp4' }))).toEqual({
    kind: 'mint',
    endpoint: 'item/1',
  });
  // The backslashes turn into slashes, and the space and # are escaped: a bare # would start a
  // fragment and cut the path short.
  expect(slideInCardPreviewSource(slideRow({ ...video, local_path: 'C:\\Set #1\\f.mp4' }))).toEqual({
    kind: 'source',
    url: 'file:///C:/Set%20%231/f.mp4',
  });
  expect(unpicturedVideo(slideRow({ ...video, local_path: '/f.mp4', file_status: 'completed' }))).toEqual({
    fileId: 'film',
    url: 'file:///f.mp4',
  });
  const sound = { ...video, media_type: 'audio', local_path: '/f.mp3', file_status: 'completed' };
  expect(unmeasuredAudio(slideRow(sound))).not.toBeNull();
  expect(unmeasuredAudio(slideRow({ ...sound, duration_seconds: 3 }))).toBeNull();
  // The path must be on this computer: a web address is refused even when the file is marked
  // completed and its length is unknown.
  expect(unmeasuredAudio(slideRow({ ...sound, local_path: 'https://x/f.mp3' }))).toBeNull();
});

it('finds every file that a slide places', () => {
  const pad = connector('auto_pad', { auto_pad_config: '{"background":{"type":"image","file_id":"behind-pad"}}' });
  const background = { type: 'video', id: 'x', fileId: 'behind-song' };
  // The order counts here: the slide's own file, the pad's, then the song's. The package id comes
  // from songView's defaults.
  expect(slideFileIds(slideRow({ id: 'a', file_id: 'own', song: songView({ background }), transition: pad }))).toEqual([
    'own',
    'behind-pad',
    'lanterns-package',
    'behind-song',
  ]);
  // "later" is neither the visual nor the audio part, yet its file must be found as well.
  const group_config =
    '{"background":{"visual":{"file_id":"sea"},"audio":{"file_id":"bed"},"later":{"file_id":"new"}}}';
  expect(slideFileIds(slideRow({ id: 'a', slide_type: 'group', group_config }))).toEqual(['sea', 'bed', 'new']);
  expect(slideFileIds(slideRow({ id: 'a', slide_type: 'group', group_config: '{' }))).toEqual([]);
});

it('heals a slideshow’s settings, and says how long it lasts and what is wrong with it', () => {
  // A string goes in as it is, so that broken JSON can be tested; objects are stored as JSON
  // first.
  const config = (group_config: object | string) =>
    slideshowConfig({ group_config: typeof group_config === 'string' ? group_config : JSON.stringify(group_config) });
  const plain = { each_seconds: 8, crossfade_seconds: 1.5, end_mode: 'loop', total_seconds: null };
  expect(config('{')).toEqual({
    ...plain,
    background: {
      visual: { type: 'none', file_id: null, color: null, fit: null },
      audio: { file_id: null, volume: 1 },
    },
  });
  // Each field is healed by itself: "12" becomes a number, a crossfade of 0 is kept, a wrong end
  // mode falls back to "loop", and a total of 0 becomes null.
  expect(config({ each_seconds: '12', crossfade_seconds: 0, end_mode: 5, total_seconds: 0 })).toMatchObject({
    each_seconds: 12,
    crossfade_seconds: 0,
    end_mode: 'loop',
    total_seconds: null,
  });
  expect(config({ background: { audio: { source: 'stock_pool', volume: 0 } } }).background.audio).toMatchObject({
    volume: 0,
    crossfade_seconds: 4,
  });

  const children = slideRows('show', 'show/1', 'show/2').slice(1);
  const words = (seconds: number) => `${seconds}s`;
  const held = config({ background: { visual: { type: 'image' } } });
  // Two slides of 8 seconds make 16; the crossfade of 1.5 takes nothing off.
  expect(slideshowDurationText(config('{'), children, words)).toBe('16s · loops');
  expect(slideshowDurationText(config({ end_mode: 'fade_out' }), children, words)).toBe('16s · loops');
  // A timed slideshow tells its total, 90, and not the 16 seconds its slides add up to.
  expect(slideshowDurationText(config({ end_mode: 'timed', total_seconds: 90 }), children, words)).toBe('90s');
  expect(slideshowDurationText(held, [], words)).toBe('Until advanced');

  const show = slideRow({ id: 'show', slide_type: 'group' });
  const missing = children.map((row) => ({ ...row, availability_status: 'missing' as const }));
  expect(computeSlideshowIssues(show, [], null)).toEqual(['Slideshow has no slides']);
  // The message passed in comes before the count of slides that can't be shown.
  expect(computeSlideshowIssues(show, missing, null, 'No music')).toEqual(['No music', '2 slides unavailable']);
});

// Words win over a title, with line breaks and runs of spaces made single spaces. Long words are
// cut to 79 letters and an ellipsis, 80 characters in all. A result under copy is fixed wording,
// and one under name is the slide's own.
it.each([
  ['its words in one line', { text_content: ' Tea \n and  coffee ', custom_title: 'Tea' }, { name: 'Tea and coffee' }],
  ['its first words', { text_content: 'a'.repeat(100) }, { name: `${'a'.repeat(79)}…` }],
  ['its title', { slide_type: 'background', custom_title: 'Prayers' }, { name: 'Prayers' }],
  ['what it is, never its colour', { slide_type: 'background', background_color: '#000000' }, { copy: 'Colour slide' }],
  ['its file', { file_title: 'sea.jpg' }, { name: 'sea.jpg' }],
] as const)('lists a slide of a slideshow by %s', (_, slide, label) =>
  expect(childLabel(slideRow({ id: 'a', ...slide }))).toEqual(label),
);

// 1:30 is 60 + 30 seconds. A typed 0 keeps the 20 from before, and text that isn't a time, with
// nothing before it, gives 300.
it.each([
  ['1:30', 20, 90],
  ['0', 20, 20],
  ['soon', null, 300],
])('gives a timed slideshow that is typed as %j after %s seconds %i', (typed, before, seconds) =>
  expect(slideshowTotalSeconds(typed, before)).toBe(seconds),
);
