import { FULL_MIXER_COPY, SONG_FULL_MIX_COPY, SONG_PACKAGE_COPY } from '../../../../shared/customer-copy/songs';
import { Spell, useSpell } from '../../window/spelling/spelling';
import { Button } from '../controls/button';
import { SwitchRow } from '../controls/choices/switch-row';
import { Icon } from '../controls/icon';
import { ProgressBar } from '../progress-bar';

/** What an arrangement lacks that asks for the Full mix. */
export interface MissingFullMix {
  /** Why the last download that was asked for didn't start. */
  readonly refusal: string | null;
  readonly onDownload: () => void;
}

/** Whether every instrument of a song has a fader. While its Full mix is missing the switch is held, and says why. */
export function FullMixerSwitch({
  isOn,
  missing,
  onToggle,
}: {
  readonly isOn: boolean;
  readonly missing?: MissingFullMix | null;
  readonly onToggle: (isOn: boolean) => void;
}) {
  return (
    <>
      {missing && <FullMixMissingWarning {...missing} />}
      <SwitchRow
        title={FULL_MIXER_COPY.title}
        words={isOn ? FULL_MIXER_COPY.on : FULL_MIXER_COPY.off}
        label={FULL_MIXER_COPY.title}
        checked={isOn}
        disabled={Boolean(missing)}
        onChange={onToggle}
      />
    </>
  );
}

const FullMixMissingWarning = ({ refusal, onDownload }: MissingFullMix) => (
  <FullMixOffer
    icon="triangle-exclamation"
    className="qx-tone-warning"
    words={refusal ?? SONG_FULL_MIX_COPY.playsSimple}
    onDownload={onDownload}
  />
);

/** Says what the Full mix is missed for, and fetches it. */
export function FullMixOffer({
  icon,
  className = '',
  words,
  detail,
  onDownload,
}: {
  readonly icon: string;
  readonly className?: string;
  readonly words: string;
  readonly detail?: string;
  readonly onDownload: () => void;
}) {
  return (
    <div className={`qx-notice qx-offer ${className}`.trimEnd()} role="status">
      <Icon name={icon} />
      <div className="qx-row-words">
        <div>
          <Spell>{words}</Spell>
        </div>
        {detail && (
          <div>
            <Spell>{detail}</Spell>
          </div>
        )}
        <span className="qx-actions">
          <Button variant="tinted" size="sm" onClick={onDownload}>
            <Icon name="download" />
            <span>
              <Spell>{SONG_FULL_MIX_COPY.download}</Spell>
            </span>
          </Button>
        </span>
      </div>
    </div>
  );
}

export function FullMixDownloadProgress({ percent }: { readonly percent: number }) {
  const words = useSpell()(SONG_PACKAGE_COPY.fullMixDownloading);
  return (
    <div>
      <div className="qx-section-head qx-detail">
        <span>{words}</span>
        <span>{percent}%</span>
      </div>
      <ProgressBar percent={percent} label={words} />
    </div>
  );
}
