import type { DesktopPage } from '../../../desktop/types';
import type { FieldEventsCarrying, Log } from '../../../shared/log';
import { isExternalUrl, schemeOf } from '../../utils/external-url';

export interface LinkPolicyPorts {
  /** Where the application's own pages live: no other browser reaches them. */
  readonly pagesOrigin: string;
  /** Whether an address may take the place of what the window shows. */
  isInAppUrl(url: string): boolean;
  /** Opens a link outside the application; it tells of its failures itself. */
  openExternal(url: string): Promise<void>;
  readonly log: Log;
}

/** Keeps a page from opening windows or leaving its place during a service; links to the world go to the system. */
export function applyExternalLinkPolicy(page: DesktopPage, ports: LinkPolicyPorts): void {
  const { pagesOrigin, isInAppUrl, openExternal, log } = ports;
  const refuse = (url: string, denied: FieldEventsCarrying<{ scheme: string | null }>) => {
    if (isExternalUrl(url) && !isPageOf(pagesOrigin, url)) void openExternal(url).catch(() => undefined);
    else log.warn(denied, { scheme: schemeOf(url) || null });
    return false;
  };
  page.setWindowOpenPolicy((url) => refuse(url, 'shell.window-open.denied'));
  page.setNavigationPolicy((url) => isInAppUrl(url) || refuse(url, 'shell.will-navigate.denied'));
}

const LOOPBACK_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]']);

/** A page in the controller's place gets its bridge, so other local pages are let in only while developing. */
export function inAppUrls({ pagesOrigin, isPackaged }: { pagesOrigin: string; isPackaged: boolean }) {
  return (url: string): boolean => {
    // The browser's other own pages would come with more rights than a link can give.
    if (url === 'about:blank') return true;
    if (!URL.canParse(url)) return false;
    const { protocol, hostname } = new URL(url);
    const isLocalPage = (protocol === 'http:' || protocol === 'https:') && LOOPBACK_HOSTS.has(hostname);
    return isPageOf(pagesOrigin, url) || (!isPackaged && isLocalPage);
  };
}

/** What a page has made itself, a `blob:`, shares its origin and is no page to go to. */
function isPageOf(origin: string, url: string): boolean {
  return URL.canParse(url) && new URL(url).href.startsWith(`${origin}/`);
}
