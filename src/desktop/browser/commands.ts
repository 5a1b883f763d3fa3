/** The DevTools commands and events that the shell uses, with the fields it reads. */
export interface Commands {
  'Browser.close': [params: Nothing, result: unknown];
  'Browser.getWindowBounds': [params: { windowId: number }, result: { bounds: WindowBounds }];
  'Browser.getWindowForTarget': [params: { targetId: string }, result: { windowId: number; bounds: WindowBounds }];
  'Browser.grantPermissions': [params: { origin: string; permissions: readonly string[] }, result: unknown];
  'Browser.setWindowBounds': [params: { windowId: number; bounds: Partial<WindowBounds> }, result: unknown];
  'DOM.getFileInfo': [params: { objectId: string }, result: { path: string }];
  'Emulation.getScreenInfos': [params: Nothing, result: { screenInfos: readonly ScreenInfo[] }];
  'Emulation.setDeviceMetricsOverride': [
    params: { width: number; height: number; deviceScaleFactor: number; mobile: boolean; scale: number },
    result: unknown,
  ];
  'Input.dispatchKeyEvent': [params: { type: 'keyDown' | 'keyUp'; commands?: readonly string[] }, result: unknown];
  'Input.insertText': [params: { text: string }, result: unknown];
  'Page.addScriptToEvaluateOnNewDocument': [
    params: { source: string; runImmediately: boolean },
    result: { identifier: string },
  ];
  'Page.bringToFront': [params: Nothing, result: unknown];
  'Page.close': [params: Nothing, result: unknown];
  'Page.createIsolatedWorld': [params: { frameId: string; worldName: string }, result: { executionContextId: number }];
  'Page.enable': [params: Nothing, result: unknown];
  'Page.getNavigationHistory': [params: Nothing, result: { currentIndex: number; entries: readonly { url: string }[] }];
  'Page.handleJavaScriptDialog': [params: { accept: boolean }, result: unknown];
  'Page.navigate': [params: { url: string }, result: { errorText?: string }];
  'Page.reload': [params: { ignoreCache: boolean }, result: unknown];
  'Runtime.evaluate': [
    params: { expression: string; userGesture?: boolean; contextId?: number; returnByValue?: boolean },
    result: { result: { objectId?: string; value?: unknown }; exceptionDetails?: unknown },
  ];
  'Runtime.runIfWaitingForDebugger': [params: Nothing, result: unknown];
  'Storage.setCookies': [params: { cookies: readonly Cookie[] }, result: unknown];
  'SystemInfo.getInfo': [params: Nothing, result: { gpu: GpuInfo }];
  'SystemInfo.getProcessInfo': [
    params: Nothing,
    result: { processInfo: readonly { readonly type: string; readonly id: number }[] },
  ];
  'Target.closeTarget': [params: { targetId: string }, result: unknown];
  'Target.openDevTools': [params: { targetId: string }, result: { targetId: string }];
  'Target.setAutoAttach': [
    params: { autoAttach: boolean; waitForDebuggerOnStart: boolean; flatten: boolean; filter: readonly TargetFilter[] },
    result: unknown,
  ];
  'Target.setDiscoverTargets': [params: { discover: boolean; filter: readonly TargetFilter[] }, result: unknown];
}

/**
 * Payloads by event name. createDevTools emits a message that carries no session id to listeners
 * of the whole browser, and listens to `Target.detachedFromTarget` itself to drop the session from
 * its map.
 */
export interface BrowserEvents {
  'Target.attachedToTarget': { sessionId: string; targetInfo: TargetInfo; waitingForDebugger: boolean };
  'Target.detachedFromTarget': { sessionId: string };
  'Target.targetCrashed': { targetId: string; status: string; errorCode: number };
  'Target.targetDestroyed': { targetId: string };
}

/**
 * These reach the session whose id the message carries; before `session()` has registered that id,
 * they are dropped. A frame with a `parentId` is a child frame, so its navigation isn't the page's
 * own.
 */
export interface PageProtocolEvents {
  'Page.frameNavigated': { frame: { parentId?: string; url: string; unreachableUrl?: string } };
  'Page.javascriptDialogOpening': { type: string };
  'Page.loadEventFired': unknown;
}

/**
 * The session keeps this object as it was given, so `url` is the address at that moment and
 * doesn't follow later navigations.
 */
export interface TargetInfo {
  readonly targetId: string;
  readonly type: string;
  readonly url: string;
}

/**
 * Reading gives all five fields, setting takes some of them. The browser refuses a position or
 * size together with a state other than `normal`, so leaving full screen and moving take two
 * commands.
 */
export interface WindowBounds {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly windowState: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

/** In device-independent pixels. */
export interface ScreenInfo {
  /**
   * Digits in a string, such as 2300000000, while a `Display` has a number for its id.
   */
  readonly id: string;
  readonly label: string;
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /**
   * Width and height are already divided by it: 1920x1080 pixels at a ratio of 2 come as 960x540.
   */
  readonly devicePixelRatio: number;
  readonly orientation: { readonly angle: number };
  readonly isInternal: boolean;
  /**
   * A `Display` has no such flag; in the list of displays the first place counts as primary.
   */
  readonly isPrimary: boolean;
}

export interface GpuInfo {
  readonly devices: readonly { readonly deviceString: string }[];
  /**
   * Both this and the renderer in it may be absent, so a reader needs a fallback.
   */
  readonly auxAttributes?: { readonly glRenderer?: string };
  readonly featureStatus?: Readonly<Record<string, string>>;
}

/**
 * It has no expiry, so the browser treats it as a session cookie.
 */
interface Cookie {
  readonly name: string;
  readonly value: string;
  /** Whose it is; without a domain, its subdomains don't get it. */
  readonly url: string;
  /**
   * Keeps it from the page's scripts; requests carry it all the same.
   */
  readonly httpOnly: boolean;
  readonly sameSite: 'Lax';
}

/**
 * Order matters in a list of these: the first entry that matches a target decides. One without a
 * type matches any target, so `[{ type: 'iframe', exclude: true }, {}]` takes all but iframes.
 */
interface TargetFilter {
  readonly type?: string;
  readonly exclude?: boolean;
}

/**
 * Only `{}` fits, since a property would need a value of type never; the argument itself must
 * still be passed.
 */
type Nothing = Readonly<Record<string, never>>;
