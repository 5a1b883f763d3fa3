import { type Log, reasonOf } from '../../../shared/log';
import type { MigrationAbort } from '../migration-abort/screens';
import { protocolUrlIn } from './protocol';

/** What the start-up gate of the profile's database answers. */
export type GateVerdict =
  | { readonly ok: true }
  | (Omit<MigrationAbort, 'attempt' | 'everAborted'> & {
      readonly ok: false;
      readonly aborted: boolean;
      /** Aborted imports, counted across launches. */
      readonly strikes: number;
    });

export interface BootPorts {
  readonly app: BootApp;
  readonly isMac: boolean;
  readonly acceptedSchemes: readonly string[];
  routeLink(url: string): void;
  /** Called once the profile is this launch's alone, while the browser still takes switches. */
  ownProfile(): void;
  readonly gate: {
    /** Whether it has much to do: while it does, nobody can keep a new window from being seen. */
    isLong(): boolean;
    pass(): Promise<GateVerdict>;
  };
  showMigrationAbort(abort: MigrationAbort): Promise<void>;
  /** Builds the modules and claims every channel; a failure ends the launch. */
  afterReady(): Promise<void>;
  /** The controller window while it exists. */
  controllerWindow(): BootWindow | null;
  /** Its page loads once the modules answer. */
  createControllerWindow(answering: Promise<void>): void;
  installMenu(): void;
  readonly log: Log;
}

export interface BootApp {
  requestSingleInstanceLock(): boolean;
  whenReady(): Promise<void>;
  focus(): void;
  quit(): void;
  endWith(reason: string, options: { isTold: boolean }): void;
  on(event: 'open-url', listener: (url: string) => void): unknown;
  on(event: 'second-instance', listener: (commandLine: readonly string[]) => void): unknown;
  on(event: 'activate', listener: () => void): unknown;
}

interface BootWindow {
  isMinimized(): boolean;
  restore(): void;
  show(): void;
  focus(): void;
}

/**
 * Boots the one instance of a profile, from its lock to its window; answers whether the launch started.
 * The browser takes longest, so it starts first; no module may open a database that the gate isn't done with.
 */
export async function bootstrap(ports: BootPorts): Promise<boolean> {
  const { app, log } = ports;
  let answering: Promise<void> | null = null;

  const bringForward = () => {
    // Until the gate has passed, there may be a window that nobody is to see.
    if (!answering) return;
    const window = ports.controllerWindow();
    if (window) {
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
      // Or the window would come up behind the application in front.
      if (ports.isMac) app.focus();
    } else ports.createControllerWindow(answering);
  };

  app.on('open-url', ports.routeLink);
  if (!app.requestSingleInstanceLock()) {
    log.event('shell.single-instance.secondary', {});
    app.quit();
    return false;
  }
  app.on('second-instance', (commandLine) => {
    bringForward();
    const link = protocolUrlIn(commandLine, ports.acceptedSchemes);
    if (link !== null) ports.routeLink(link);
  });

  ports.ownProfile();

  const early = ports.gate.isLong() ? await ports.gate.pass() : null;
  if (early?.ok === false) return refuse(early, ports);
  await app.whenReady();
  const passing = early ? Promise.resolve(early) : ports.gate.pass();
  // The window of a refused launch waits unseen for the end.
  const building = passing.then(({ ok }) => (ok ? ports.afterReady() : new Promise<never>(() => undefined)));
  ports.createControllerWindow(building);
  const verdict = await passing;
  if (!verdict.ok) return refuse(verdict, ports);

  answering = building;
  await building;
  app.on('activate', bringForward);
  ports.installMenu();
  return true;
}

async function refuse(
  verdict: Extract<GateVerdict, { ok: false }>,
  { app, log, showMigrationAbort }: BootPorts,
): Promise<false> {
  const { ok: _, aborted, strikes, ...abort } = verdict;
  log.error('db.migration.aborted', { aborted, reason: verdict.reason });
  const isTold = await showMigrationAbort({ ...abort, attempt: strikes, everAborted: aborted || strikes > 0 }).then(
    () => true,
    (failure) => {
      log.error('shell.migration-abort.failed', { reason: reasonOf(failure) });
      return false;
    },
  );
  app.endWith("The database can't be used", { isTold });
  return false;
}
