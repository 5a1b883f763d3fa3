import { Spell } from '../../../../window/spelling/spelling';

/** In the place of what is still being read. */
export function Waiting({ children }: { readonly children: string }) {
  return (
    <p className="qx-note qx-waiting" role="status">
      <span className="qx-spinner" />
      <Spell>{children}</Spell>
    </p>
  );
}
