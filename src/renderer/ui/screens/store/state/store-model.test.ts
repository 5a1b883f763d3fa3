/*
 * Runs the whole Store model without a screen and judges it by the panel's state, the calls that
 * reached the test bridge, and the toasts on show. `start` builds a fresh model over answers that
 * succeed unless a case replaces them. `held` turns an answer into one that waits, so that presses
 * can overtake it, and `settle` lets released work finish before a check. The toasts belong to a
 * module and not to the model, which is why they are cleared after each case.
 */
import fc from 'fast-check';
import { afterEach, expect, it, vi } from 'vitest';
import type { FileDownloadStatus } from '../../../../../shared/ipc/downloads';
import { silentLog } from '../../../../../shared/log';
import { type Answers, createTestBridge } from '../../../testing/test-bridge';
import { createNetworkStatus } from '../../../window/network/network-status';
import { createPreviewGate } from '../../../window/previews/preview-gate';
import { dismissToast, toasts } from '../../../window/toasts/toasts';
import { access, fileStatus, look, ok, product, selling, storeFile } from '../testing/example-store';
import { ADDED_TO_DOWNLOADS } from './item-orders';
import { createStoreModel } from './store-model';

/**
 * Opening the song selects its first look, so cases that choose nothing work with `night` and its
 * file `night-package`.
 */
const song = product('song', { title: 'Lanterns', variants: [look('night', 'Night sky'), look('dawn', 'Dawn')] });
/**
 * Without looks the item is the product itself, so its access is asked for under `films`.
 */
const films = product('films', { files: [storeFile('long'), storeFile('short')] });

/**
 * `setImmediate` runs after the queue of promise callbacks is empty, so a chain whose answers are
 * all in has run to its end. Whatever waits for a held answer is still open afterwards.
 */
const settle = () => new Promise(setImmediate);
const said = () => toasts.getState().map(({ message }) => message);

afterEach(() => {
  for (const { id } of toasts.getState()) dismissToast(id);
});

/** A Store that sells a song in two looks and two films, to a computer that holds what `here` says. */
function start(answers: Answers = {}) {
  // Read at each status check, so a case can put a file here before or after it opens an item.
  const here = new Map<string, FileDownloadStatus>();
  const bridge = createTestBridge({
    answers: {
      ...selling(song, films),
      'catalogue:get-item-access': (itemId) => ok(access([`${itemId}-package`, 'long', 'short'])),
      'dm:check-files-status': (ids) => Object.fromEntries(ids.map((id) => [id, here.get(id) ?? fileStatus(null)])),
      'dm:queue-download': () => ({ success: true, addedCount: 1 }),
      ...answers,
    },
  });
  // The wide return type lets a case answer `false` or `superseded` for a single call.
  const playSingle = vi.fn(async (): Promise<boolean | 'superseded'> => true);
  const openChooser = vi.fn(async () => true);
  const gate = createPreviewGate();
  const network = createNetworkStatus();
  const model = createStoreModel({ api: bridge.api, network, gate, log: silentLog, playSingle, openChooser });
  // Started before it is handed out, because `land` pushes an event that the model must already be
  // following.
  model.start();
  return {
    ...model,
    ...{ bridge, here, gate, playSingle, openChooser },
    panelState: () => model.panel.state.getState(),
    // The status is set before the event goes out, so that a check set off by the event finds the
    // file complete. The event names a product and an item that are not sold here, so the file can
    // be recognised only by its own id.
    async land(fileId: string) {
      here.set(fileId, fileStatus('completed'));
      bridge.push('download-manager:download-complete', { fileId, productId: 'p', variantId: null, itemId: 'p' });
      await settle();
    },
  };
}

/** Questions that wait until they are answered, in any order. */
function held<Args extends unknown[], Answer>(answer: (...args: Args) => Answer) {
  // Releasing an answer does not take it out of this list; the caller does that where it matters.
  // A second release changes nothing, since a promise settles once.
  const waiting: (() => void)[] = [];
  return {
    waiting,
    // The answer is worked out on release, from the arguments of its own question.
    ask: (...args: Args) => new Promise<Answer>((resolve) => waiting.push(() => resolve(answer(...args)))),
  };
}

it('shows nothing of one item in another’s panel, in whatever order answers and presses come', async () => {
  // The draw below puts six entries of `answer` beside these six presses, so about half the steps
  // release something and held questions do not just pile up.
  const presses = ['song', 'films', 'close', 'night', 'dawn', 'preview'] as const;
  await fc.assert(
    fc.asyncProperty(
      fc.array(
        fc.tuple(fc.constantFrom(...presses, 'answer', 'answer', 'answer', 'answer', 'answer', 'answer'), fc.nat()),
        {
          maxLength: 40,
        },
      ),
      async (steps) => {
        // Made anew for each run, so that no question is left over from the run before.
        const products = held(({ productId }: { productId: string }) => ok(productId === 'song' ? song : films));
        // The granted file carries the item's id, which lets the checks see whose answer arrived.
        // For the films that is `films-package`, although they have no such file.
        const accesses = held((itemId: string) => ok(access([`${itemId}-package`])));
        const statuses = held((ids: readonly string[]) => Object.fromEntries(ids.map((id) => [id, fileStatus(null)])));
        // The address repeats the endpoint, so a clip's address also tells which item it was asked
        // for.
        const streams = held(({ streamEndpoint }: { streamEndpoint: string }) => ({
          ...{ serveId: '', expiresAt: null, reportPlayback: false },
          streamUrl: `https://clip${streamEndpoint}`,
        }));
        const { panel, plays, cards, panelState } = start({
          'catalogue:get-product': products.ask,
          'catalogue:get-item-access': accesses.ask,
          'dm:check-files-status': statuses.ask,
          'media:get-stream-url': streams.ask,
        });
        // Opening and previewing are not awaited: they may wait for an answer that only a later
        // step releases, and the run would then stand still.
        for (const [step, pick] of steps) {
          if (step === 'song' || step === 'films') void panel.open(step);
          else if (step === 'night' || step === 'dawn') panel.selectVariant(step);
          else if (step === 'close') panel.close();
          else if (step === 'preview') void plays.previewClip();
          else {
            // Each waiting question of the four kinds becomes an entry that removes itself and
            // then answers. `splice` gives back an array, which is truthy, so the answer follows.
            // The places stay right because one entry at most is used before the list is built
            // again.
            const waiting = [products, accesses, statuses, streams].flatMap((asked) =>
              asked.waiting.map((answer, place) => () => asked.waiting.splice(place, 1) && answer()),
            );
            // With 3 waiting, a pick of 7 releases entry 7 % 3 = 1, the second. With none waiting
            // the divisor is 1, entry 0 is missing, and the step does nothing.
            waiting[pick % Math.max(1, waiting.length)]?.();
          }
          // The checks follow each step and not just the last, as a mixture of two items might
          // show only until the next answer.
          await settle();

          // Parts that are not known yet may be empty or null. Whatever is shown must belong to
          // the present selection.
          const { productId, selection, access: may, statuses: known } = panelState();
          const preview = cards.state.getState();
          if (selection) expect(selection.product.id).toBe(productId);
          if (may.files.length > 0) expect(may.files).toEqual(access([`${selection?.itemId}-package`]).files);
          if (known) expect(Object.keys(known)).toEqual(selection?.files.map(({ id }) => id));
          // A preview that outlives its selection fails here too, since its key is then compared
          // with undefined.
          if (preview) expect(preview.key).toBe(selection?.clip?.endpoint);
          if (preview?.url) expect(preview.url).toBe(`https://clip${selection?.clip?.endpoint}`);
        }
      },
    ),
    { numRuns: 60 },
  );
});

it('queues what was pressed while the service was still being asked, once and with its grants', async () => {
  const asked = held((itemId: string) => ok(access([`${itemId}-package`])));
  const { panel, orders, bridge, panelState } = start({ 'catalogue:get-item-access': asked.ask });
  // The panel opens although the access answer is still held, so both presses below come before
  // the grants are known.
  await panel.open('song');
  void orders.download();
  void orders.download();
  expect(panelState().pressed).toHaveLength(1);
  asked.waiting[0]?.();
  await settle();
  // `toMatchObject` wants arrays of equal length, so this also proves that there was one call,
  // with one file. The permissions come from the answer released above.
  expect(bridge.calls('dm:queue-download')).toMatchObject([
    [
      {
        item: {
          ...{ productId: 'song', variantId: 'night', type: 'product', title: 'Lanterns', variantTitle: 'Night sky' },
          ...{ storeId: 'store_lumaret', storeTitle: 'Lumaret Songs' },
          detail: { id: 'night', type: 'variant', specifications: [{ heading: 'Key', value: 'D' }] },
        },
        files: [{ id: 'night-package', access: { permissions: ['stream', 'download'] } }],
        accessInfo: { type: 'store', lapses: true },
      },
    ],
  ]);
  expect(panelState().pressed).toEqual([]);
});

it('queues nothing for a version that was left, even when the operator has come back to it', async () => {
  const asked = held((itemId: string) => ok(access([`${itemId}-package`])));
  const { panel, orders, bridge, panelState } = start({ 'catalogue:get-item-access': asked.ask });
  await panel.open('song');
  void orders.download();
  // After going to `dawn` and back, the selected ids are the same as at the press. Comparing ids
  // alone could not tell that the press belongs to an earlier visit.
  panel.selectVariant('dawn');
  panel.selectVariant('night');
  // Releases all that was asked so far, including the question that the press was waiting for.
  for (const answer of asked.waiting) answer();
  await settle();
  expect([bridge.calls('dm:queue-download'), panelState().pressed]).toEqual([[], []]);
});

it('says that all has been added once, with the last file', async () => {
  const { panel, orders, land } = start();
  await panel.open('films');
  // Without a file id the whole item is queued. Queueing alone announces nothing; the sentence
  // waits for both files to land.
  await orders.download();
  await land('long');
  expect(said()).toEqual([]);
  await land('short');
  expect(said()).toEqual([ADDED_TO_DOWNLOADS]);
  // The Store's toasts share one id, so a repeated sentence could not be told from the first one
  // if that stayed on show.
  dismissToast(toasts.getState()[0]?.id ?? '');
  await land('short');
  expect(said()).toEqual([]);
});

/**
 * The file is known here, but only for streaming. That differs from an answer that failed, which
 * leaves the permissions unknown.
 */
const denied = ok(access([], { files: [{ id: 'long', access: { permissions: ['stream'] } }] }));
// The first column is the sentence expected, or undefined for silence. The service's own words are
// shown with the code `ENOSPC`, while a plain `busy` gives way to a general sentence. An
// `addedCount` of 0 can mean not permitted, already on its way or already here, and the access and
// status answers decide which.
it.each<[string | undefined, string, Answers]>([
  ['Could not start the download', 'is refused', { 'dm:queue-download': () => ({ success: false, error: 'busy' }) }],
  [
    'There is no room.',
    'finds no room',
    { 'dm:queue-download': () => ({ success: false, error: 'There is no room.', code: 'ENOSPC' }) },
  ],
  [
    'This cannot be downloaded right now.',
    'is not permitted',
    { 'dm:queue-download': () => ({ success: true, addedCount: 0 }), 'catalogue:get-item-access': () => denied },
  ],
  [undefined, 'is on its way already', { 'dm:queue-download': () => ({ success: true, addedCount: 0 }) }],
  [
    ADDED_TO_DOWNLOADS,
    'is here',
    {
      'dm:queue-download': () => ({ success: true, addedCount: 0 }),
      'dm:check-files-status': (ids) => Object.fromEntries(ids.map((id) => [id, fileStatus('completed')])),
    },
  ],
])('says "%s" of a download that %s', async (sentence, _, answers) => {
  const { panel, orders } = start(answers);
  await panel.open('films');
  await orders.download('long');
  expect(said()).toEqual(sentence ? [sentence] : []);
});

it('asks before a song takes the place of its video, and queues nothing itself', async () => {
  const { panel, orders, question, bridge } = start({
    'song-upgrades:state': () => ({ kind: 'available' }),
    'song-upgrades:playlists-losing-trim': () => ['Sunday', 'Evening'],
    'song-upgrades:upgrade': () => false,
  });
  await panel.open('song');
  // Not awaited, because the download waits for the question, which is answered further down.
  void orders.download();
  await settle();
  expect(question.state.getState()).toMatchObject({
    title: 'Replace your video version?',
    details: ['Sunday, Evening'],
  });
  question.answer(true);
  await settle();
  // The upgrade is refused by its fake, and even then the ordinary queue is not used instead.
  expect([bridge.calls('song-upgrades:upgrade'), bridge.calls('dm:queue-download')]).toEqual([[['song', 'night']], []]);
  expect(said()).toEqual(["The multitrack version can't be fetched right now. Check your connection and try again."]);
});

it('adds another arrangement of a song that is here, under a free name', async () => {
  // Both fakes below use this one list, so the second arrangement shows only if the model reads
  // the list again. The small letters matter: “Night sky” must count as taken by “night sky”,
  // which makes “Night sky 2” the next free name.
  const names = ['night sky'];
  const { panel, orders, question, bridge, here, panelState } = start({
    'songs:arrangements': () => ({ arrangements: names.map((name) => ({ name })) }) as never,
    'songs:download-again': (_, title) => names.splice(0, 0, `${title} 2`)[0] ?? null,
  });
  // Set before opening, so that the first status check already finds the song here.
  here.set('night-package', fileStatus('completed'));
  await panel.open('song');
  await settle();
  // The promise is kept and awaited only after the answer, since it cannot end before the question
  // does.
  const done = orders.downloadAgain();
  await settle();
  expect(question.state.getState()?.message).toContain('a new arrangement, “Night sky 2”.');
  question.answer(true);
  await done;
  // The bridge is given the plain title, without the number that the question showed.
  expect(bridge.calls('songs:download-again')).toEqual([['night-package', 'Night sky', false]]);
  expect(panelState().arrangements).toHaveLength(2);
});

it('asks once what an item says of itself when its product says nothing', async () => {
  let reads = 0;
  const { panel, panelState } = start({
    'catalogue:get-product': ({ productId }) => ok(product(productId, { specifications: [] })),
    'library:fetch-item-details': () => {
      // The first read fails and must not be remembered. The second succeeds and is kept, so three
      // visits make two reads.
      reads += 1;
      if (reads === 1) return { success: false, error: 'offline' };
      return { success: true, data: { specifications: [{ heading: 'Key', value: 'G' }] }, fromCache: false };
    },
  });
  for (let visit = 0; visit < 3; visit += 1) {
    await panel.open('song');
    await settle();
  }
  expect([reads, panelState().selection?.specifications]).toEqual([2, [{ heading: 'Key', value: 'G' }]]);
});

const granted = { serveId: 'serve', streamUrl: 'https://film', expiresAt: null, reportPlayback: true };
// A null status stands for a film that is not here and has to be streamed. A completed one plays
// from this computer, without a serve id or a report of playback.
it.each([
  ['from its stream', null, { mediaUrl: 'https://film', serveId: 'serve', fileDurationSeconds: 300 }],
  ['from this computer', fileStatus('completed'), { mediaUrl: 'qxmedia://play/long' }],
])('plays a film %s', async (_, status, from) => {
  const { panel, plays, playSingle, here, bridge, panelState } = start({ 'media:get-stream-url': () => granted });
  if (status) here.set('long', status);
  await panel.open('films');
  await settle();
  const [film] = panelState().selection?.files ?? [];
  if (!film) throw new Error('There is no film');
  // `superseded` means that something else took the place of this play, so nothing is said. Only
  // the `false` further down is told to the operator.
  playSingle.mockResolvedValueOnce('superseded');
  await plays.play(film);
  // Spreading `false` adds no property, so `reportPlayback` is expected only of the stream.
  expect(playSingle).toHaveBeenCalledWith({
    ...{ fileId: 'long', productId: 'films', variantId: null, title: 'films', mediaType: 'video' },
    ...{ accessType: 'store', thumbnailUrl: null, musicKey: 'D', context: 'store_view' },
    ...(!status && { reportPlayback: true }),
    ...from,
  });
  expect(said()).toEqual([]);
  playSingle.mockResolvedValueOnce(false);
  await plays.play(film);
  expect(said()).toEqual(['That item cannot be played right now.']);
  const request = { streamEndpoint: '/stream/long', itemId: 'films', fileId: 'long', endpointsExpire: 900 };
  // A stream's address is asked for again at each play, hence two equal requests. A film that is
  // here makes none.
  expect(bridge.calls('media:get-stream-url')).toEqual(status ? [] : [[request], [request]]);
});

it.each(['download', 'addToPlaylist', 'play'] as const)(
  'a lost answer is asked for again at a press: %s',
  async (press) => {
    // The failed answer leaves the permissions unknown, not denied, so a press may still ask.
    const { panel, orders, plays, openChooser, playSingle, bridge, panelState } = start({
      'catalogue:get-item-access': () => ({ ok: false, status: 0 }),
      'media:get-stream-url': () => granted,
    });
    await panel.open('films');
    await settle();
    const [film] = panelState().selection?.files ?? [];
    if (!film) throw new Error('There is no film');
    // Replaced after the panel has settled, so only a question asked by the press itself can get
    // the grants.
    bridge.answer({ 'catalogue:get-item-access': () => ok(access(['long'])) });
    if (press === 'download') await orders.download(film.id);
    else if (press === 'play') await plays.play(film);
    else await orders.addToPlaylist(film);
    const permitted = { access: { permissions: ['stream', 'download'] } };
    // All three outcomes are gathered, but the computed key makes the match look only at the one
    // that belongs to this press.
    expect({
      download: bridge.calls('dm:queue-download')[0]?.[0].files[0],
      addToPlaylist: openChooser.mock.lastCall?.at(0),
      play: playSingle.mock.lastCall?.at(0),
    }).toMatchObject({ [press]: press === 'play' ? { mediaUrl: 'https://film' } : permitted });
    // One question came from opening and one from the press, and the operator hears nothing of the
    // first failure.
    expect([said(), bridge.calls('catalogue:get-item-access')]).toEqual([[], [['films'], ['films']]]);
  },
);

it('hides a clip that the service has no more, and says that any other can’t be loaded', async () => {
  const { panel, plays, panelState } = start({
    'media:get-stream-url': () => ({ streamError: { message: 'Not found', statusCode: 404 } }),
  });
  await panel.open('song');
  // A 404 for the item's own clip takes the clip away without a word.
  await plays.previewClip();
  expect([panelState().selection?.clip, said()]).toEqual([null, []]);
  const [file] = panelState().selection?.files ?? [];
  // The same 404 for an endpoint that is not the item's clip leaves nothing to hide, so it is
  // said.
  if (file) await plays.preview({ ...file, previewEndpoint: '/preview/file' });
  expect(said()).toEqual(['Could not load the preview']);
});

it('shows a file’s replacement as taken at once, and offers it again when it is refused', async () => {
  const { panel, orders, here, panelState } = start({
    'dm:refresh-download': () => ({ success: false }),
    'dm:delete-download': () => ({ success: true }),
  });
  here.set('long', fileStatus('completed', { needsRefresh: true }));
  await panel.open('films');
  await settle();
  const [film] = panelState().selection?.files ?? [];
  if (!film) throw new Error('There is no film');
  // Not awaited, so that the next check sees the state before the bridge has answered. The refusal
  // then has to put `needsRefresh` back.
  const done = orders.updateFile(film);
  expect(panelState().statuses?.long?.needsRefresh).toBe(false);
  await done;
  expect([panelState().statuses?.long?.needsRefresh, said()]).toEqual([true, ['Could not update that file.']]);
  await orders.deleteFile('long');
  expect(panelState().statuses?.long).toBeUndefined();
});

it('tells what is here of an item also when a file of the one before is deleted meanwhile', async () => {
  const deleted = held((_fileId: string) => ({ success: true }));
  const asked = held((ids: readonly string[]) => Object.fromEntries(ids.map((id) => [id, fileStatus('completed')])));
  const { panel, orders, panelState } = start({
    'dm:delete-download': deleted.ask,
    'dm:check-files-status': asked.ask,
  });
  // Settles first, so that the questions have been asked, and empties the list, so that each is
  // answered once.
  const answerAll = async ({ waiting }: { readonly waiting: (() => void)[] }) => {
    await settle();
    for (const answer of waiting.splice(0)) answer();
    await settle();
  };
  await panel.open('films');
  await answerAll(asked);
  // The order matters: the deletion starts with the films, ends while the song's statuses are
  // still awaited, and must not cause the answer about the song to be dropped.
  void orders.deleteFile('long');
  await panel.open('song');
  await answerAll(deleted);
  await answerAll(asked);
  expect(panelState().statuses?.['night-package']?.status).toBe('completed');
});

it('gives the chooser of playlists all that a download would need', async () => {
  const { panel, orders, openChooser, panelState } = start();
  await panel.open('song');
  const [file] = panelState().selection?.files ?? [];
  // If there were no file, the chooser would not be called and the check below would fail, so the
  // guard hides nothing.
  if (file) await orders.addToPlaylist(file);
  expect(openChooser).toHaveBeenCalledWith(
    expect.objectContaining({
      fileId: 'night-package',
      mediaType: 'multitrack',
      look: { productId: 'song', variantId: 'night', title: 'Night sky' },
      accessInfo: { type: 'store', lapses: true },
      queueFile: expect.objectContaining({ filename: 'night-standard.zip', access: expect.anything() }),
    }),
  );
});
