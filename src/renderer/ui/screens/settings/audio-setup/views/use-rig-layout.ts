import { useEffect, useState } from 'react';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import type { AudioSetupStore } from '../state/audio-setup-store';

/** How the connected device is plugged in, read anew each time it is shown; null until then. */
export function useRigLayout(store: AudioSetupStore, isShown: boolean): AudioRig['layout'] | null {
  const [layout, setLayout] = useState<AudioRig['layout'] | null>(null);
  useEffect(() => {
    if (!isShown) return;
    let wanted = true;
    void store.readLayout().then((read) => wanted && setLayout(read));
    return () => {
      wanted = false;
      setLayout(null);
    };
  }, [store, isShown]);
  return layout;
}
