import { resolve } from 'node:path';
import type { Log } from '../../../shared/log';

/** Where accepted links go. */
export interface DeepLinkSinks {
  activation(url: string): void;
  oauthCallback(url: string): void;
}

export type DeepLinkRoute = 'activation' | 'oauth-callback';

/** Hands each link that the operating system brings to the sink it is for; links on foreign schemes are refused. */
export function createDeepLinkRouter(sinks: DeepLinkSinks, log: Log, accepted: readonly string[]) {
  return {
    route(url: string): DeepLinkRoute | null {
      if (!startsWithAny(url, accepted)) {
        log.warn('shell.deep-link.refused', { scheme: url.split(':', 1)[0] });
        return null;
      }
      const to = url.includes('://activate') ? 'activation' : 'oauth-callback';
      log.event('shell.deep-link.routed', { to });
      if (to === 'activation') sinks.activation(url);
      else sinks.oauthCallback(url);
      return to;
    },
  };
}

/** The first link in a command line that this application answers to. */
export const protocolUrlIn = (commandLine: readonly string[], accepted: readonly string[]): string | null =>
  commandLine.find((argument) => startsWithAny(argument, accepted)) ?? null;

const startsWithAny = (text: string, starts: readonly string[]) => starts.some((start) => text.startsWith(start));

export function withRegisteredScheme(accepted: readonly string[], scheme: string): readonly string[] {
  const own = `${scheme}://`;
  return accepted.includes(own) ? accepted : [...accepted, own];
}

/** Has the operating system bring the scheme's links to this application. */
export function registerProtocolHandler(
  {
    app,
    execPath,
    argv,
    log,
  }: {
    app: {
      readonly isPackaged: boolean;
      setAsDefaultProtocolClient(scheme: string, execPath?: string, args?: readonly string[]): boolean;
    };
    execPath: string;
    argv: readonly string[];
    log: Log;
  },
  scheme: string,
): void {
  const script = argv[1];
  if (app.isPackaged) app.setAsDefaultProtocolClient(scheme);
  else if (script !== undefined) app.setAsDefaultProtocolClient(scheme, execPath, [resolve(script)]);
  log.event('shell.protocol.registered', { scheme });
}
