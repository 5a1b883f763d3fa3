/*
 * Turns a window's browser session into the page that the application talks to: loads, pushes,
 * policies and edits, and the events that tell how they went. A load may be asked for before the
 * window exists; its address then waits until `attach` brings the window, whose browser events
 * settle the pending promise. At most one load is pending at a time, and loading, failing and
 * ending share it. A crash pauses the link until the next navigation of the main frame resumes it,
 * whereas `end` is never undone.
 */
import type { BrowserWindow } from '../../browser/browser';
import { createEvents, type Events } from '../../events';
import type { EditCommand } from '../../menus/roles';
import type { PageLink } from '../../messages/page-link';
import type { DesktopPage, PageEvents } from '../../types';

/** A window's page, with what the shell itself does to it. */
export interface ShellPage extends DesktopPage, Events<PageEvents> {
  /** The window is there: what the page was asked to show can load. */
  attach(window: BrowserWindow): void;
  crash(reason: string, exitCode: number | null): void;
  end(): void;
  edit(command: EditCommand): void;
  reloadAnew(): void;
  /** Whether the page may open a window, or go to an address. */
  mayOpen(url: string): boolean;
  mayNavigate(url: string): boolean;
  goTo(url: string): void;
  /** It is being sent to another address, or loaded again. */
  isLeaving(): boolean;
}

export interface PageOptions {
  readonly origin: string;
  readonly link: PageLink;
  readonly hasPage: (page: string) => Promise<boolean>;
  readonly learnWord: (word: string) => void;
  /** The first page is about to load: its questions are answered by now. */
  readonly askAhead: () => void;
  /** Leads the new window, which waits for it, to its first address. */
  readonly leadTo: (address: string) => void;
  readonly toggleDevTools: (open: boolean | undefined) => Promise<void>;
  readonly report: (error: unknown) => void;
}

const BLANK = 'about:blank';
/** As browsers number a file that isn't there, and any other failure. */
const FILE_NOT_FOUND = -6;
const FAILED = -2;

export function createPage(options: PageOptions): ShellPage {
  const { origin, link, report } = options;
  const events = createEvents<PageEvents>(report);
  let window: BrowserWindow | null = null;
  // Before the window is there, the address to show in it. Afterwards it is only a mark: null
  // until a first address has been sent, which decides between leading the window and navigating
  // it.
  let firstAddress: string | null = null;
  let loading: { resolve: () => void; reject: (error: Error) => void } | null = null;
  let crashed = false;
  let ended = false;
  let leaves = false;
  let mayOpen: (url: string) => boolean = () => false;
  let mayNavigate: (url: string) => boolean = () => false;

  function fail(errorCode: number, errorDescription: string): void {
    // Cleared before anyone is told, so that a `load-failed` listener can start another load
    // without losing its promise. With no load pending, only the event is sent.
    const { reject } = loading ?? {};
    loading = null;
    reject?.(new Error(errorDescription));
    events.emit('load-failed', { errorCode, errorDescription });
  }

  /** A window without a document yet is led; any other is sent. */
  function show(address: string): void {
    if (!window) firstAddress = address;
    else if (firstAddress === null && address !== BLANK) {
      firstAddress = address;
      options.leadTo(address);
    } else {
      firstAddress = address;
      // Only failure is handled here; success is known when the load event fires in `attach`.
      window.session.send('Page.navigate', { url: address }).then(
        ({ errorText }) => errorText && fail(FAILED, errorText),
        (error: Error) => fail(FAILED, error.message),
      );
    }
  }

  // Without a window, or after `end`, the action is dropped silently; a failed one goes to
  // `report` and not to the caller.
  const run = (act: (window: BrowserWindow) => Promise<unknown>) => {
    if (window && !ended) act(window).catch(report);
  };
  const leave = (act: (window: BrowserWindow) => Promise<unknown>) => {
    leaves = true;
    run(act);
  };

  return {
    ...events,
    async load(page, query = {}) {
      if (ended) throw new Error('The window is closed');
      if (!window) options.askAhead();
      if (page !== BLANK && !(await options.hasPage(page))) {
        fail(FILE_NOT_FOUND, `There is no page ${page}`);
        throw new Error(`There is no page ${page}`);
      }
      const search = new URLSearchParams(query).toString();
      // The newer load wins, and the earlier caller is told instead of waiting forever.
      loading?.reject(new Error('Another page was loaded instead'));
      return new Promise((resolve, reject) => {
        loading = { resolve, reject };
        show(page === BLANK ? BLANK : `${origin}/${page}${search && `?${search}`}`);
      });
    },
    reload: () => leave(({ session }) => session.send('Page.reload', { ignoreCache: false })),
    reloadAnew: () => leave(({ session }) => session.send('Page.reload', { ignoreCache: true })),
    // Can turn false again after a crash, since the next navigation of the main frame clears
    // `crashed`.
    isDestroyed: () => ended || crashed,
    isCrashed: () => crashed,
    push(channel, payload) {
      if (!ended && !crashed) link.push(channel, payload);
    },
    setWindowOpenPolicy(allow) {
      mayOpen = allow;
    },
    setNavigationPolicy(allow) {
      mayNavigate = allow;
    },
    mayOpen: (url) => mayOpen(url),
    mayNavigate: (url) => mayNavigate(url),
    isLeaving: () => leaves,
    goTo: (url) => leave(({ session }) => session.send('Page.navigate', { url })),
    openDevTools: () => run(() => options.toggleDevTools(true)),
    toggleDevTools: () => run(() => options.toggleDevTools(undefined)),
    // The word is selected since the menu was asked for.
    replaceMisspelling: (word) => run(({ session }) => session.send('Input.insertText', { text: word })),
    addWordToDictionary: options.learnWord,
    edit: (command) =>
      run(async ({ session }) => {
        // The event names no key: the browser carries out the editing command that comes with it.
        await session.send('Input.dispatchKeyEvent', { type: 'keyDown', commands: [command] });
        await session.send('Input.dispatchKeyEvent', { type: 'keyUp' });
      }),
    attach(opened) {
      window = opened;
      let hasDocument = false;
      opened.session.on('Page.frameNavigated', ({ frame }) => {
        // Frames inside the page have a parent, and their navigation says nothing about the page
        // itself.
        if (frame.parentId !== undefined) return;
        crashed = false;
        leaves = false;
        link.resume();
        hasDocument = frame.unreachableUrl === undefined;
        if (!hasDocument) fail(FAILED, `${frame.unreachableUrl} can't be reached`);
      });
      opened.session.on('Page.loadEventFired', () => {
        // The browser's own error page fires a load event too, which must not count as a finished
        // load.
        if (!hasDocument) return;
        const { resolve } = loading ?? {};
        loading = null;
        resolve?.();
        events.emit('load-finished');
      });
      // Taken out and reset only after the listeners are in place; the null makes `show` lead the
      // window to this address, unless it is the blank page, which is navigated to.
      const address = firstAddress;
      firstAddress = null;
      if (address !== null) show(address);
    },
    crash(reason, exitCode) {
      // A process that goes away after the window has ended is no crash, so `gone` isn't sent.
      if (ended) return;
      crashed = true;
      link.pause();
      events.emit('gone', { reason, exitCode });
    },
    end() {
      ended = true;
      link.pause();
      // Rejected directly and not through `fail`, so closing a window sends no `load-failed`.
      loading?.reject(new Error('The window was closed'));
      loading = null;
    },
  };
}
