import { useSpell } from '../../window/spelling/spelling';
import { ProgressBar } from '../progress-bar';

/** How far a file on its way has got, under its card. */
export function FileProgressRow({ percent, title }: { readonly percent: number; readonly title: string }) {
  const whole = Math.round(percent);
  return (
    <div className="qx-file-progress">
      <ProgressBar percent={whole} label={`${useSpell()('Downloading')} ${title}`} />
      <span>{whole}%</span>
    </div>
  );
}
