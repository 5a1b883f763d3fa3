/*
 * Shows how much space the stored content takes and offers to clear the cache or download
 * everything again. The rows share one storage store from the settings context: they read its
 * state through `useStore` and call its methods, and the store's changes come back as a new
 * render. Opening the page starts the store's work, and the figures then decide what the upper
 * group shows.
 */
import { type CSSProperties, useEffect } from 'react';
import { useStore } from 'zustand';
import { CLEAR_CACHE_COPY, REDOWNLOAD_COPY } from '../../../../../../shared/customer-copy/files';
import type { StorageStats } from '../../../../../../shared/ipc/settings';
import { formatFileSize } from '../../../../../../shared/words/file-size';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { useShellStore } from '../../../../window/shell-store';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { type StorageKind, storageKinds, sweepLine } from '../../facts/storage';
import { useSettings } from '../../state/settings';
import { Page, SettingRow, SettingsGroup } from '../page/page';
import { Waiting } from '../page/waiting';
import './storage.css';

/**
 * `figures` has three forms, tested in this order: null while calculating, 'failed', and otherwise
 * the real numbers, which lets `Figures` rely on a full object. The cache row is dropped only
 * after a failure and already stands during the calculation; the re-download row stays in all
 * three cases.
 */
export function StoragePage() {
  const { storage } = useSettings();
  const figures = useStore(storage, (state) => state.figures);
  // The arrow hands back whatever `open` returns, and React runs that as the cleanup when the page
  // goes. Braces around the call would lose it.
  useEffect(() => storage.open(), [storage]);
  return (
    <Page id="storage" title="Data & Storage">
      <SettingsGroup>
        {figures === null ? (
          <Waiting>Calculating storage usage...</Waiting>
        ) : figures === 'failed' ? (
          <p className="qx-note">
            <Spell>Failed to load storage information.</Spell>
          </p>
        ) : (
          <Figures figures={figures} />
        )}
      </SettingsGroup>
      <SettingsGroup>
        {figures !== 'failed' && <CacheRow />}
        <RedownloadRow />
      </SettingsGroup>
    </Page>
  );
}

/**
 * Passes the colour and size to the stylesheet as custom properties, which the plain
 * `CSSProperties` type does not accept, hence the added Record. `--share` is the raw byte count
 * and not a percentage: kinds of 300 and 100 bytes give 300 and 100.
 */
const colourOf = ({ colour, bytes }: StorageKind): CSSProperties & Record<`--${string}`, string | number> => ({
  '--section': colour,
  '--share': bytes,
});

/**
 * The list of kinds is worked out once and drawn twice, as bar and as legend, so both keep the
 * same order and colours. Labels serve as React keys and so must differ from each other.
 */
function Figures({ figures }: { readonly figures: StorageStats }) {
  const spell = useSpell();
  const kinds = storageKinds(figures);
  return (
    <>
      <div className="qx-storage-total">
        <span>
          <Spell>Total Storage Used</Spell>
        </span>
        <b>{formatFileSize(figures.total)}</b>
      </div>
      <div className="qx-storage-bar">
        {kinds.map((kind) => (
          <span key={kind.label} title={`${spell(kind.label)}: ${kind.size}`} style={colourOf(kind)} />
        ))}
      </div>
      <div className="qx-storage-kinds">
        {kinds.map((kind) => (
          <div key={kind.label} style={colourOf(kind)}>
            <span className="qx-section-bar" />
            <span className="qx-row-words">
              <div>
                <Spell>{kind.label}</Spell>
              </div>
              <div>{kind.size}</div>
            </span>
          </div>
        ))}
      </div>
    </>
  );
}

/**
 * `isClearing` lives in the store, so the button stays disabled and says so even if the page is
 * left and opened again during a clearing.
 */
function CacheRow() {
  const { storage } = useSettings();
  const isClearing = useStore(storage, (state) => state.isClearing);
  return (
    <SettingRow label="Download Cache" description={CLEAR_CACHE_COPY.description}>
      <Button variant="destructive" size="sm" disabled={isClearing} onClick={() => void storage.clearCache()}>
        <Icon name="broom" />
        <span>
          <Spell>{isClearing ? 'Clearing...' : 'Clear Cache'}</Spell>
        </span>
      </Button>
    </SettingRow>
  );
}

/**
 * A running sweep swaps the download button for Stop, which playback does not disable. The
 * playback warning has two sources: the live shell state, and a refusal the store has recorded, so
 * it can show even when nothing is playing at this moment.
 */
function RedownloadRow() {
  const { storage } = useSettings();
  // Taken without a selector, so any change in the store renders this row again.
  const { sweep, refusal, isStarting } = useStore(storage);
  const isPlaying = useShellStore((state) => state.hasActivePlayback);
  const line = sweepLine(sweep);
  return (
    <SettingRow
      label="Re-download All Content"
      description={REDOWNLOAD_COPY.helper}
      more={
        <>
          {(isPlaying || refusal === 'playback-active') && (
            <div className="qx-tone-warning" role="alert">
              <Icon name="triangle-exclamation" /> <Spell>Stop playback first.</Spell>
            </div>
          )}
          {refusal === 'already-running' && (
            <div role="status">
              <Spell>Already downloading again.</Spell>
            </div>
          )}
          {line && (
            <div role="status">
              <Spell>{line}</Spell>
            </div>
          )}
        </>
      }
    >
      {sweep?.running ? (
        <Button variant="ghost" size="sm" onClick={() => void storage.stopDownloading()}>
          <Icon name="stop" />
          <span>
            <Spell>Stop</Spell>
          </span>
        </Button>
      ) : (
        <Button
          variant="tinted"
          size="sm"
          disabled={isStarting || isPlaying}
          onClick={() => void storage.downloadAgain()}
        >
          <Icon name="cloud-arrow-down" />
          <span>
            <Spell>Download Again</Spell>
          </span>
        </Button>
      )}
    </SettingRow>
  );
}
