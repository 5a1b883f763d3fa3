/*
 * Tells the user what has happened to the song on a slide, and offers an action where there is
 * one. The cases are tried in a fixed order and the first match wins, so one notice at most is
 * shown: first the state of an older video slide, then a song to be reviewed, then a newer
 * arrangement.
 */
import type { ReactNode } from 'react';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { Spell } from '../../../../window/spelling/spelling';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from '../slide/open-slide';

/** What has become of a slide's song, and what can be done about it. */
export function SongNotice() {
  const { row } = useOpenSlide();
  const { songs } = useSlideStore();
  const { video_song_notice: video, song } = row;
  if (video === 'older-format') {
    return (
      <Notice
        icon="triangle-exclamation"
        action="Update now and reset its configuration"
        onAct={() => void songs.updateToSong(row.id)}
      >
        <Spell>This slide uses an older format due to its trim settings.</Spell>
      </Notice>
    );
  }
  if (video === 'updating') {
    return (
      <Notice icon="download">
        <Spell>Updating to the multitrack version…</Spell>
      </Notice>
    );
  }
  // There is no button here, since nothing is left to carry out: the user is only asked to look
  // the settings over.
  if (song?.needsReview) {
    return (
      <Notice icon="triangle-exclamation">
        <Spell>Reset to the full multitrack version, and some settings may have been lost. Please review.</Spell>
      </Notice>
    );
  }
  // The last case is reached without a check of its own. The parent must therefore mount this
  // component only when one of the cases holds, and for this one newerArrangement must carry a
  // name to put between the quotes.
  return (
    <Notice icon="rotate" action="Use the updated arrangement" onAct={() => void songs.followUpdated(row.id)}>
      “{song?.newerArrangement}” <Spell>has been updated. This slide still plays the earlier version.</Spell>
    </Notice>
  );
}

/**
 * The button depends on action alone, so onAct has no effect without it; the two are passed
 * together or not at all.
 */
function Notice({
  icon,
  action,
  onAct,
  children,
}: {
  readonly icon: string;
  readonly action?: string;
  readonly onAct?: () => void;
  readonly children: ReactNode;
}) {
  return (
    <div className="qx-notice qx-offer" role="status">
      <Icon name={icon} />
      <div className="qx-row-words">
        <div>{children}</div>
        {action && (
          <span className="qx-actions">
            <Button variant="ghost" size="sm" onClick={onAct}>
              <Spell>{action}</Spell>
            </Button>
          </span>
        )}
      </div>
    </div>
  );
}
