/*
 * Lists reported plays in a table, under pills that filter them and a button that clears those
 * already sent. The playback log store holds both the chosen filter and the rows; the page asks it
 * to read on mounting and again at each pill, then draws whatever it holds. logLine turns a raw
 * row into the words of its cells.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import type { PlaybackLogRow } from '../../../../../../shared/ipc/reporting';
import { Button } from '../../../../kit/controls/button';
import { TabPill, TabPills } from '../../../../kit/controls/choices/tab-pills';
import { Icon } from '../../../../kit/controls/icon';
import { Spell, useFormatRecentTime, useSpell } from '../../../../window/spelling/spelling';
import { LOG_FILTERS, type LogStatus, logLine } from '../../facts/log-line';
import { useSettings } from '../../state/settings';
import { Page } from '../page/page';
import { Waiting } from '../page/waiting';
import './playback-log.css';

/** What was played, as it is told to the service. */
export function PlaybackLogPage() {
  const { playbackLog } = useSettings();
  const { filter: chosen, rows } = useStore(playbackLog);
  const spell = useSpell();
  // Reads without naming a filter, where the pills name theirs. The void keeps the promise from
  // being returned as the effect's clean-up.
  useEffect(() => void playbackLog.read(), [playbackLog]);
  return (
    <Page id="playback" title="Playback Log" className="qx-settings-wide">
      <div className="qx-log-filters">
        <TabPills ariaLabel={spell('Filter events')}>
          {LOG_FILTERS.map(({ filter, label }) => (
            <TabPill
              key={filter}
              active={filter === chosen}
              ariaPressed={filter === chosen}
              onClick={() => void playbackLog.read(filter)}
            >
              <Spell>{label}</Spell>
            </TabPill>
          ))}
        </TabPills>
        <Button variant="destructive" size="sm" onClick={() => void playbackLog.clearSent()}>
          <Icon name="trash" />
          <span>
            <Spell>Clear Sent</Spell>
          </span>
        </Button>
      </div>
      <Rows rows={rows} />
    </Page>
  );
}

/**
 * The order matters: null has no length, and the word failed has one that isn't zero, so both must
 * be dealt with before the rows are counted and mapped.
 */
function Rows({ rows }: { readonly rows: readonly PlaybackLogRow[] | 'failed' | null }) {
  if (rows === null) return <Waiting>Loading events...</Waiting>;
  if (rows === 'failed') return <Nothing icon="triangle-exclamation">Failed to load playback events.</Nothing>;
  if (rows.length === 0) return <Nothing icon="play">No playback events recorded yet.</Nothing>;
  return (
    <table className="qx-log">
      <thead>
        <tr>
          {['Time', 'Title', 'Event', 'Milestone', 'Position', 'Status'].map((heading) => (
            <th key={heading} scope="col">
              {heading}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <Line key={row.id} row={row} />
        ))}
      </tbody>
    </table>
  );
}

/**
 * Keyed by LogStatus, so a status added there won't compile until it has an icon here, and a tone
 * below.
 */
const STATUS_ICONS: Readonly<Record<LogStatus, string>> = {
  Pending: 'clock',
  Sent: 'check',
  Rejected: 'triangle-exclamation',
};
/**
 * Pending has no tone of its own, and its icon keeps the usual colour.
 */
const STATUS_TONES: Readonly<Record<LogStatus, string>> = {
  Pending: '',
  Sent: 'qx-tone-success',
  Rejected: 'qx-tone-danger',
};

/**
 * One play in the table. The note that a play was counted joins the milestone's cell only when
 * logLine says so, and the status picks both icon and tone.
 */
function Line({ row }: { readonly row: PlaybackLogRow }) {
  const { at, title, event, milestone, countsPlay, position, status } = logLine(row);
  const formatTime = useFormatRecentTime();
  // A time that formats to nothing shows as a dash. The title is repeated as a tooltip, which
  // gives it in full even where the cell is too narrow.
  return (
    <tr>
      <td>{formatTime(at) || '—'}</td>
      <td className="qx-line" title={title}>
        {title}
      </td>
      <td>{event}</td>
      <td>
        {milestone}
        {countsPlay && (
          <>
            {' '}
            <small>
              <Spell>play counted</Spell>
            </small>
          </>
        )}
      </td>
      <td>{position}</td>
      <td>
        <Icon name={STATUS_ICONS[status]} className={STATUS_TONES[status]} /> <Spell>{status}</Spell>
      </td>
    </tr>
  );
}

/**
 * Fills the table's place when reading failed or found no rows; the icon and the words tell which.
 */
function Nothing({ icon, children }: { readonly icon: string; readonly children: string }) {
  return (
    <div className="qx-empty">
      <Icon name={icon} />
      <p>
        <Spell>{children}</Spell>
      </p>
    </div>
  );
}
