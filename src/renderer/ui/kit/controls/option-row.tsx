import type { ReactNode } from 'react';
import { Spell } from '../../window/spelling/spelling';

/** A setting in a panel: its words at the left, what answers them at the right, or under them in a narrow place. */
export function OptionRow({ label, children }: { readonly label: string; readonly children?: ReactNode }) {
  return (
    <div className="qx-option">
      <span>
        <Spell>{label}</Spell>
      </span>
      {children}
    </div>
  );
}
