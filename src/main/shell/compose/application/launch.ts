import type { GpuGuard } from '../../../diagnostics/system/gpu-guard';
import type { SingleClaimIpc } from '../../../utils/single-claim-ipc';
import type { Controller } from './controller';
import type { Ground } from './ground';

/** What exists before the application is ready; every composer takes from it what its module needs. */
export interface Launch extends Ground {
  readonly controller: Controller;
  readonly gpuGuard: GpuGuard;
  /** Where modules claim their channels, never the shell's own messages: a second claim must not end the launch. */
  readonly channels: SingleClaimIpc;
}
