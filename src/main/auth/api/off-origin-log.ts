import type { Log } from '../../../shared/log';

const MOST_HOSTS = 8;

/** Notes which other servers are asked, each once. Of a signed address only the host may be told: the rest opens it. */
export function createOffOriginLog(log: Log): (host: string | null) => void {
  const hosts = new Set<string>();
  return (host) => {
    const name = host ?? '(unparsed)';
    if (hosts.has(name) || hosts.size > MOST_HOSTS) return;
    hosts.add(name);
    log.event('auth.api.off-origin', { host: hosts.size > MOST_HOSTS ? '(more)' : name });
  };
}
