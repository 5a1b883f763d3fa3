import { type ComponentType, useEffect, useState } from 'react';

/** A view whose code isn't among the page's first. */
export interface LaterView<Props> {
  /** Null until its code is there. */
  readonly current: ComponentType<Props> | null;
  load(): Promise<void>;
}

export function later<Props>(fetch: () => Promise<ComponentType<Props>>): LaterView<Props> {
  let current: ComponentType<Props> | null = null;
  let loading: Promise<void> | null = null;

  async function load(): Promise<void> {
    try {
      current = await fetch();
    } catch (failure) {
      // Whoever comes back to the view tries again.
      loading = null;
      throw failure;
    }
  }

  return {
    get current() {
      return current;
    },
    load() {
      loading ??= load();
      return loading;
    },
  };
}

/**
 * Draws the view whole, or not yet; at once when its code is there already. React's own `lazy` would show nothing for 300 ms
 * even then.
 */
export function Later<Props extends object>({
  view,
  props,
}: {
  readonly view: LaterView<Props>;
  readonly props: Props;
}) {
  const [, redraw] = useState(view.current !== null);
  useEffect(() => {
    if (view.current) return;
    view.load().then(
      () => redraw(true),
      // Thrown while it is drawn, it leads to the way to load the page again.
      (failure) =>
        redraw(() => {
          throw failure;
        }),
    );
  }, [view]);
  const View = view.current;
  return View && <View {...props} />;
}
