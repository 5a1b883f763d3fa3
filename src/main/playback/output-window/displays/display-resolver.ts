import type { Bounds, DisplayRecord } from './display';

/** The computer's displays, and what happens to them. */
export interface DisplayResolver {
  listDisplays(): readonly DisplayRecord[];
  hasExternalDisplay(): boolean;
  onChange(listener: (event: TopologyEvent) => void): () => void;
  /** Told of every change that the system tells of, also when nothing differs. */
  onMetricsChanged(listener: (display: DisplayRecord) => void): () => void;
}

export type TopologyEvent = 'display-added' | 'display-removed' | 'display-metrics-changed';

/** The displays as the desktop shell has them. */
export interface Screen {
  all(): readonly ScreenDisplay[];
  primary(): ScreenDisplay;
  on(event: 'added' | 'removed' | 'metrics-changed', listener: (display: ScreenDisplay) => void): () => void;
}

export interface ScreenDisplay {
  readonly id: number;
  readonly label: string;
  readonly bounds: Bounds;
  readonly scaleFactor: number;
  readonly rotation: number;
  /** Built into the computer. */
  readonly internal: boolean;
}

export function createScreenDisplayResolver(screen: Screen): DisplayResolver {
  const recordOf = ({ id, label, bounds }: ScreenDisplay): DisplayRecord => ({
    id,
    isPrimary: id === screen.primary().id,
    label,
    bounds,
  });
  const listDisplays = () => screen.all().map(recordOf);

  return {
    listDisplays,
    hasExternalDisplay: () => listDisplays().some(({ isPrimary }) => !isPrimary),
    onChange(listener) {
      const lastMetrics = new Map<number, string>();
      const subscriptions = [
        screen.on('added', () => listener('display-added')),
        screen.on('removed', () => listener('display-removed')),
        screen.on('metrics-changed', (display) => {
          // macOS says so hundreds of times at a start, of a panel that hasn't changed.
          const metrics = metricsFingerprint(display);
          if (lastMetrics.get(display.id) === metrics) return;
          lastMetrics.set(display.id, metrics);
          listener('display-metrics-changed');
        }),
      ];
      return () => {
        for (const unsubscribe of subscriptions) unsubscribe();
      };
    },
    onMetricsChanged: (listener) => screen.on('metrics-changed', (display) => listener(recordOf(display))),
  };
}

function metricsFingerprint({ bounds: { x, y, width, height }, scaleFactor, rotation }: ScreenDisplay): string {
  return [x, y, width, height, scaleFactor, rotation].join();
}
