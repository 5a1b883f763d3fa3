import { useMemo } from 'react';
import { createRendererLog, type RendererLog } from '../log/renderer-log';
import { useShellApi } from './shell-api';

/** The field log, over the bridge that the view was handed. */
export function useRendererLog(): RendererLog {
  const api = useShellApi();
  return useMemo(() => createRendererLog(api), [api]);
}
