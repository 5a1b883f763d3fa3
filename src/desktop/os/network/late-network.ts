import type { DesktopNetwork } from '../../types';

/** The network, loaded by the first request: the window comes sooner without it. */
export function createLateNetwork(environment: NodeJS.ProcessEnv): DesktopNetwork {
  let loading: Promise<DesktopNetwork> | null = null;
  const network = () => {
    loading ??= import('./network').then(({ createNetwork }) => createNetwork(environment));
    return loading;
  };
  return {
    request: async (request) => (await network()).request(request),
    resolveHost: async (name) => (await network()).resolveHost(name),
  };
}
