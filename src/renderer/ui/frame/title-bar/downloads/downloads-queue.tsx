/*
 * Puts a button with a count into the title bar and opens a panel that lists the queue by section.
 * The badge and the panel read the same store and the same groups. For the panel, bucketsOf sorts
 * the entries into sections and viewOf turns each row into what DownloadRow draws. Pausing and
 * resuming act on the store, whose paused flag then changes the button.
 */
import { Icon } from '../../../kit/controls/icon';
import { IconButton } from '../../../kit/controls/icon-button';
import { Menu } from '../../../kit/menus/menu';
import { useDownloadQueue, useDownloadQueueGroups } from '../../../window/downloads/download-queue';
import { queueCount } from '../../../window/downloads/queue/selectors';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { DownloadRow } from './download-row';
import { bucketsOf, viewOf } from './queue-rows';
import './downloads-queue.css';

/**
 * The order here is the order on screen. Each id must be a key of the buckets, and is also what
 * tells DownloadRow which controls to show.
 */
const SECTIONS = [
  ['active', 'Active'],
  ['pending', 'Pending'],
  ['paused', 'Paused'],
  ['completed', 'Recently Completed'],
] as const;

/** What is on its way to this computer: counted in the title bar, listed under it. */
export function DownloadsQueue() {
  const spell = useSpell();
  return (
    <Menu
      align="end"
      isPanel
      trigger={
        <>
          <Icon name="circle-down" />
          <Badge />
        </>
      }
      triggerId="downloadsDropdownBtn"
      triggerClassName="qx-btn btn-theme-icon"
      triggerLabel={spell('Downloads')}
      listClassName="qx-queue qx-scroll"
    >
      <Queue />
    </Menu>
  );
}

function Badge() {
  const groups = useDownloadQueueGroups();
  // Selects the number and not the state, so progress that leaves the count alone does not by
  // itself render the badge again.
  const count = useDownloadQueue((state) => queueCount(state, groups));
  if (count === 0) return null;
  return (
    <span id="downloadsBadge" className="qx-badge qx-downloads-badge">
      {count > 99 ? '99+' : count}
    </span>
  );
}

function Queue() {
  // The whole state is taken because the buckets depend on the entries, the paused flag and the
  // refresh run together; the panel therefore renders at each change of the store.
  const queue = useDownloadQueue((state) => state);
  const groups = useDownloadQueueGroups();
  const spell = useSpell();
  const buckets = bucketsOf(queue, groups);
  // Completed rows are left out, as there is nothing in them to pause. The button still shows for
  // an empty queue that is paused, since it could not be resumed from here otherwise.
  const isOwed = buckets.active.length + buckets.pending.length + buckets.paused.length > 0;
  return (
    <>
      <div className="qx-queue-head">
        <span>{spell('Downloads')}</span>
        {(isOwed || queue.paused) && <PauseButton />}
      </div>
      {SECTIONS.map(
        ([id, heading]) =>
          buckets[id].length > 0 && (
            <section key={id} data-section-id={id}>
              <h6 className="qx-caption">
                <Spell>{heading}</Spell>
              </h6>
              {buckets[id].map((row) => {
                const view = viewOf(row, queue.refreshRun, spell);
                // A row without a file id stands for a group, and the prefix keeps its key apart
                // from those of single files.
                return <DownloadRow key={view.fileId ?? `group:${view.groupId}`} view={view} section={id} />;
              })}
            </section>
          ),
      )}
      {!isOwed && buckets.completed.length === 0 && (
        <div id="downloadsEmptyState" className="qx-empty">
          <Icon name="circle-down" />
          <p>
            <Spell>No downloads</Spell>
          </p>
        </div>
      )}
    </>
  );
}

/** For the whole queue. */
function PauseButton() {
  const isPaused = useDownloadQueue((state) => state.paused);
  const pauseAll = useDownloadQueue((state) => state.pauseAll);
  const resumeAll = useDownloadQueue((state) => state.resumeAll);
  const spell = useSpell();
  // The aria-label is spelt as a whole phrase, "Pause downloads" or "Resume downloads", not put
  // together from words spelt one by one.
  const word = isPaused ? 'Resume' : 'Pause';
  return (
    <IconButton
      icon={isPaused ? 'play' : 'pause'}
      label={word}
      aria-label={spell(`${word} downloads`)}
      size="sm"
      id="pauseResumeBtn"
      onClick={isPaused ? resumeAll : pauseAll}
    />
  );
}
