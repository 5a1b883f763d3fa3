import type { ComponentType } from 'react';
import { useShellStore } from '../../window/shell-store';
import type { ShellState, ViewName } from '../../window/state/shell-store';

/** The screens by the view that shows them. Each draws an element `content-view` only while its view is on show. */
export type Screens = { readonly [View in Exclude<ViewName, 'library'>]?: ComponentType };

const SLOTS = ['login', 'store', 'downloads', 'playlists', 'playback', 'settings'] as const;

/**
 * A screen is mounted while it is on show. The presenter also stays while a service runs, since its players sound; and the
 * screen that a single item was played from stays until the operator is back.
 */
const isKept = (
  view: ViewName,
  { hasActivePlayback, singleRequestSource }: Pick<ShellState, 'hasActivePlayback' | 'singleRequestSource'>,
) => (view === 'playback' ? hasActivePlayback : view === singleRequestSource);

export function ContentViews({ screens }: { readonly screens: Screens }) {
  const view = useShellStore((state) => state.view);
  return (
    <div id="app">
      <div id="moduleViews">
        {SLOTS.map((slot) => (
          <Slot key={slot} name={slot} screen={screens[slot]} />
        ))}
        {!SLOTS.some((slot) => slot === view) && <div id={`${view}View`} className="content-view" />}
      </div>
    </div>
  );
}

function Slot({ name, screen: Screen }: { readonly name: ViewName; readonly screen: ComponentType | undefined }) {
  const isMounted = useShellStore((state) => state.view === name || isKept(name, state));
  return (
    <div data-module={name} data-part="screen">
      {isMounted && Screen && <Screen />}
    </div>
  );
}
