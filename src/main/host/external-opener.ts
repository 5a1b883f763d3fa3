import { type Log, reasonOf } from '../../shared/log';
import { attempt } from '../../shared/values/attempt';
import { hostOf, schemeOf } from '../utils/external-url';

export interface ExternalOpenerDeps {
  /** Opens a link with the system's own handler for it. */
  readonly openSystem: (url: string) => Promise<void>;
  /** Names a file that takes the links instead, for an automated run. */
  readonly recorderPath?: string | undefined;
  readonly appendFile: (path: string, text: string) => void;
  readonly log: Log;
}

/** Opens links outside the application. It trusts its callers: a link from a window is tested before it gets here. */
export function createExternalOpener({ openSystem, recorderPath, appendFile, log }: ExternalOpenerDeps) {
  return {
    async openExternal(url: string): Promise<void> {
      if (recorderPath) {
        attempt(() => appendFile(recorderPath, `${url}\n`), undefined);
        return;
      }
      try {
        await openSystem(url);
      } catch (failure) {
        const reason = withoutLink(reasonOf(failure), url);
        log.warn('shell.open-external.failed', { scheme: schemeOf(url), host: hostOf(url), reason });
        throw new Error(reason);
      }
    },
  };
}

/** The reason without the link, in any form the system may quote it: its path or query can carry an account's tokens. */
export function withoutLink(reason: string, url: string): string {
  const forms = [
    url,
    attempt(() => encodeURI(url), ''),
    attempt(() => new URL(url).href, ''),
    attempt(() => decodeURI(url), ''),
  ];
  // The longest first, so that a shorter form leaves no piece of a longer one behind.
  return forms
    .filter((form) => form !== '')
    .sort((a, b) => b.length - a.length)
    .reduce((text, form) => text.replaceAll(form, '<url>'), reason);
}
