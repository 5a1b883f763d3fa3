/*
 * Builds the parts of the downloads screen and joins them over one bridge, one library and one
 * question. The library goes to the upgrades, the panel and the file orders, so what one of them
 * reloads the others see. `start` sets the parts following and then makes the first reads; from
 * then on each change of the library or of the own media also closes an open item or folder that
 * has gone. Calling what `start` answers undoes the following and shuts whatever is open.
 */
import type { CorvaneAPI } from '../../../../../preload/corvane-api';
import { CONTENT_REMOVED_COPY } from '../../../../../shared/customer-copy/files';
import { OVER_PLAYLIST_COPY } from '../../../../../shared/customer-copy/playback';
import type { Unsubscribe } from '../../../../../shared/ipc/surfaces';
import type { Log } from '../../../../../shared/log';
import { createQuestion, type Question } from '../../../window/tools/question';
import { hasFolder, MY_MEDIA } from '../facts/list-rows';
import { mediaKeyOf } from '../facts/my-media';
import { type ArrangementOrders, type ArrangementOrdersPorts, createArrangementOrders } from './arrangement-orders';
import { type Browsing, createBrowsing } from './browsing';
import { createFileOrders, type FileOrders, type FileOrdersPorts } from './file-orders';
import { createLibrary, type Library } from './library';
import { createMyMedia, type MyMedia } from './my-media';
import { createOpenItem, type OpenItem } from './open-item';
import { createRunning, type Running } from './running';
import { tell } from './tell';
import { createUpgrades, type Upgrades } from './upgrades';

/** All that the screen knows and does, made once each time it opens. */
export interface Downloads {
  readonly library: Library;
  readonly media: MyMedia;
  readonly browsing: Browsing;
  readonly panel: OpenItem;
  readonly upgrades: Upgrades;
  readonly orders: FileOrders;
  readonly arrangements: ArrangementOrders;
  readonly question: Question;
  readonly running: Running;
  enterFolder(folder: string): void;
  /** One step: out of the open item, else out of the folder. */
  back(): void;
  backToRoot(): void;
  /** Works until what it answers is called. */
  start(): Unsubscribe;
}

export interface DownloadsPorts extends Pick<FileOrdersPorts, 'playSingle' | 'openChooser'> {
  readonly api: CorvaneAPI;
  /** `ask` answers whether a playlist that plays may stop. */
  readonly playArrangement: (
    arrangementId: string,
    ask: () => Promise<boolean>,
  ) => ReturnType<ArrangementOrdersPorts['start']>;
  readonly log: Log;
}

export function createDownloads({ api, playArrangement, ...ports }: DownloadsPorts): Downloads {
  const question = createQuestion();
  const library = createLibrary(api);
  const media = createMyMedia({ api, question });
  const browsing = createBrowsing(api);
  const upgrades = createUpgrades({ api, library, question });
  const panel = createOpenItem({ api, library, lookOf: upgrades.lookOf });
  const orders = createFileOrders({ ...ports, api, library, panel, question });
  // Goes through the same question as the deletions do, but isn't marked as destructive.
  const mayStop = () => question.ask({ ...OVER_PLAYLIST_COPY.single, destructive: false });
  const arrangements = createArrangementOrders({ api, question, start: (id) => playArrangement(id, mayStop) });

  function backToRoot(): void {
    panel.close();
    browsing.leave();
  }

  /** Whatever has been emptied closes. */
  function leaveWhatHasGone(): void {
    const { items, outcome } = library.state.getState();
    // Until a read has worked, an empty list says nothing about what is held, so nothing is closed
    // on the strength of it.
    if (outcome !== 'read') return;
    const { media: own } = media.state.getState();
    const { key } = panel.state.getState();
    const { folder } = browsing.state.getState();
    // The key may belong to a library item or to one of the operator's own media, so it has to be
    // missing from both.
    if (key !== null && !items.has(key) && !own.some((item) => mediaKeyOf(item) === key)) panel.close();
    if (folder !== null && !hasFolder({ items: items.values(), media: own, folder })) browsing.leave();
  }

  /** The site is asked for the names of folders only where there are any. */
  function nameFolders(): void {
    const { items } = library.state.getState();
    if (![...items.values()].some(({ origin }) => origin === 'stock')) return;
    // Stops listening before the names are asked for, so one start asks once. While no stock item
    // is held it returns above and goes on listening.
    stopNaming();
    void browsing.readFolderTitles();
  }
  // Does nothing until `start` puts the real unsubscribe here.
  let stopNaming: Unsubscribe = () => undefined;

  return {
    library,
    media,
    browsing,
    panel,
    upgrades,
    orders,
    arrangements,
    question,
    running: createRunning(),
    enterFolder(folder) {
      browsing.enter(folder);
      if (folder === MY_MEDIA) void media.lookForOriginals();
    },
    // With nothing open and no folder entered this still calls `leave`, which also empties the
    // search.
    back: () => (panel.state.getState().key === null ? browsing.leave() : panel.close()),
    backToRoot,
    start() {
      // Subscribed before the loads below, so that the first read gets here too. It is kept apart
      // from `stops` because `nameFolders` may end it early; ending it twice does no harm.
      stopNaming = library.state.subscribe(nameFolders);
      const stops = [
        library.follow(),
        media.follow(),
        panel.follow(),
        upgrades.follow(),
        library.state.subscribe(leaveWhatHasGone),
        media.state.subscribe(leaveWhatHasGone),
        api.on('download-manager:download-failed', ({ contentRemoved, silent }) => {
          if (contentRemoved && !silent) tell('warning', CONTENT_REMOVED_COPY.fileDetail);
        }),
      ];
      void browsing.readOrder();
      void media.load();
      void library.load();
      return () => {
        for (const stop of stops) stop();
        stopNaming();
        // An order still waiting for the operator gets a no, so leaving the screen deletes
        // nothing.
        question.answer(false);
        backToRoot();
      };
    },
  };
}
