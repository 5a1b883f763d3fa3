import type { Rect } from './displays';
import type { Subscribable } from './events';

export interface WindowOptions {
  readonly title: string;
  readonly bounds?: Partial<Rect>;
  readonly minWidth?: number;
  readonly minHeight?: number;
  readonly show?: boolean;
  readonly backgroundColor?: string;
  readonly fullscreen?: boolean;
  readonly focusable?: boolean;
  readonly skipTaskbar?: boolean;
  /** Whose messages this window may send: the roles that `messages` declares channels for. */
  readonly role: string;
  /** A built script, by its path, that runs before the page's own, with the `desktopBridge` of page/bridge.ts in its scope. */
  readonly bridge: string;
  /** The page it will be asked to load first, when that is known by now: the window has it sooner. */
  readonly firstPage?: string;
  /** What that page will ask first: it comes with the answers that are there in time. */
  readonly firstQuestions?: readonly Question[];
  /** Whether an answer to them says only that it couldn't be found out: then it is kept for nobody. */
  readonly isFailedAnswer?: (answer: unknown) => boolean;
  /** Texts that the bridge script can read, and the page can't. */
  readonly startArguments?: readonly string[];
}

/** A channel and what it is asked. */
export type Question = readonly [channel: string, ...args: readonly unknown[]];

export interface DesktopWindows {
  /** Where the application's own pages live, for example `http://player.localhost`. */
  readonly pagesOrigin: string;
  create(options: WindowOptions): DesktopWindow;
  all(): readonly DesktopWindow[];
  focused(): DesktopWindow | null;
}

export type WindowEvents = {
  'ready-to-show': [];
  'page-title-updated': [title: string];
  'enter-full-screen': [];
  'leave-full-screen': [];
  /** It has another place or another size, whoever gave it. */
  moved: [];
  focus: [];
  close: [];
  /** The window was to close, by whomever, and its page held it back (`beforeunload`): the page closes it when it can. */
  'close-held': [];
  closed: [];
  unresponsive: [];
  responsive: [];
};

export interface DesktopWindow extends Subscribable<WindowEvents> {
  readonly id: number;
  readonly page: DesktopPage;
  show(): void;
  showInactive(): void;
  hide(): void;
  focus(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  close(): void;
  /** Ends the window without asking its page. */
  destroy(): void;
  isDestroyed(): boolean;
  isVisible(): boolean;
  isFocused(): boolean;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFullScreen(): boolean;
  setFullScreen(on: boolean): void;
  setTitle(title: string): void;
  getBounds(): Rect;
  getNormalBounds(): Rect;
  setBounds(bounds: Rect): void;
  moveTop(): void;
  setAlwaysOnTop(on: boolean): void;
  setOpacity(opacity: number): void;
  setClickThrough(on: boolean): void;
}

export interface ContextMenuRequest {
  readonly isEditable: boolean;
  readonly selectionText: string;
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
  readonly editFlags: {
    readonly canCut: boolean;
    readonly canCopy: boolean;
    readonly canPaste: boolean;
    readonly canSelectAll: boolean;
  };
}

export interface KeyInput {
  readonly type: 'keyDown' | 'keyUp';
  readonly key: string;
  readonly control: boolean;
  readonly shift: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

export type PageEvents = {
  'load-finished': [];
  'load-failed': [failure: { errorCode: number; errorDescription: string }];
  gone: [details: { reason: string; exitCode: number | null }];
  'before-input-event': [input: KeyInput];
  'context-menu': [request: ContextMenuRequest];
};

/** What a window shows, and the way to its scripts. */
export interface DesktopPage extends Subscribable<PageEvents> {
  /** Loads a page of the application by its file name, or `about:blank`; rejects when it can't be loaded. */
  load(page: string, query?: Readonly<Record<string, string>>): Promise<void>;
  reload(): void;
  /** True once the window or its page process is gone: a push then goes nowhere. */
  isDestroyed(): boolean;
  isCrashed(): boolean;
  push(channel: string, payload: unknown): void;
  /** Whether a window that the page asks for may open; none may until this is set. */
  setWindowOpenPolicy(allow: (url: string) => boolean): void;
  /** Whether the page may leave for another address; it may not until this is set. */
  setNavigationPolicy(allow: (url: string) => boolean): void;
  openDevTools(): void;
  toggleDevTools(): void;
  /** Writes another word for the one that the last right-click was on. */
  replaceMisspelling(word: string): void;
  addWordToDictionary(word: string): void;
}
