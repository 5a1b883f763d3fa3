/*
 * Shows the optional update as one banner whose words, tone and buttons all hang on a single arm.
 * The arm is worked out from the update state on each render, so the banner keeps no state of its
 * own. A press goes to the main process or to the store, and the banner changes when the store's
 * update does.
 */
import type { ReactNode } from 'react';
import { Button, type ButtonProps } from '../../kit/controls/button';
import { IconButton } from '../../kit/controls/icon-button';
import { ProgressBar } from '../../kit/progress-bar';
import { useShellApi } from '../../window/shell-api';
import { useShellActions, useShellStore } from '../../window/shell-store';
import { useSpell } from '../../window/spelling/spelling';
import { Banner } from '../banner';
import { restartToUpdate } from './restart-to-update';
import { bannerArmOf, osFloorLine, UPDATE_COPY, updateAvailableLine, updateReadyLine } from './update-facts';

/** An update that may be taken or left, on its way from the offer to the restart. */
export function UpdateBanner() {
  const update = useShellStore((state) => state.update);
  const isDismissed = useShellStore((state) => state.updateBannerDismissed);
  const { dismissUpdateBanner } = useShellActions();
  const api = useShellApi();
  const { auth, update: updates } = api;
  const spell = useSpell();
  // The one place where it is decided whether the banner shows. With no arm there is no banner,
  // and all that follows can take the arm as given.
  const arm = bannerArmOf(update, isDismissed);
  if (!arm) return null;

  const { lastError, downloadUrl, osFloor, latestVersion } = update;
  const version = latestVersion ?? '';
  // Null means no progress is drawn at all. The arm is 'downloading' only once the progress is
  // above nothing, so the 0 serves the type more than the screen.
  const percent = arm === 'downloading' ? (update.downloadProgress ?? 0) : null;
  // Functions, so that only the line of the current arm is built. The Record makes an arm without
  // a line a type error.
  const lines: Record<typeof arm, () => string> = {
    // Uses || so that an empty message also falls back to the general one.
    error: () => lastError?.message || UPDATE_COPY.failed,
    'os-floor': () => (osFloor ? osFloorLine(version, osFloor) : ''),
    ready: () => updateReadyLine(version),
    downloading: () => UPDATE_COPY.downloading,
    available: () => updateAvailableLine(version),
  };
  return (
    <Banner
      id="updateBanner"
      className="update-banner"
      icon={arm === 'error' ? 'circle-exclamation' : 'arrow-up-from-bracket'}
      tone={arm === 'error' ? 'danger' : undefined}
    >
      <div className="qx-row-words">
        <div id="updateBannerMessage">{spell(lines[arm]())}</div>
        {arm === 'error' && lastError?.detail && <div id="updateBannerErrorDetail">{lastError.detail}</div>}
      </div>
      {percent !== null && (
        <>
          {/* Each per cent would be read out. */}
          <span id="updateBannerProgress" className="update-banner-progress" aria-live="off">
            {percent}%
          </span>
          <ProgressBar percent={percent} label={spell(UPDATE_COPY.downloading)} />
        </>
      )}
      {arm === 'available' && (
        <Act id="updateBannerUpdate" onClick={() => updates.checkNow()}>
          {spell('Update Now')}
        </Act>
      )}
      {arm === 'ready' && (
        <Act id="updateBannerRestart" onClick={() => void restartToUpdate(api)}>
          {spell(UPDATE_COPY.restart)}
        </Act>
      )}
      {arm === 'error' && (
        <Act id="updateBannerRetry" onClick={() => updates.checkNow()}>
          {spell('Retry')}
        </Act>
      )}
      {arm === 'error' && downloadUrl && (
        <Act id="updateBannerManualDownload" variant="ghost" onClick={() => auth.openBrowser(downloadUrl)}>
          {spell(UPDATE_COPY.byHand)}
        </Act>
      )}
      <IconButton
        icon="xmark"
        label="Dismiss"
        size="sm"
        id="updateBannerDismiss"
        className="update-banner-dismiss"
        onClick={dismissUpdateBanner}
      />
    </Banner>
  );
}

/**
 * The rest is spread last, so a caller may override the size and the shape as well as the variant.
 */
const Act = ({ variant = 'tinted', ...rest }: Partial<ButtonProps> & { readonly children: ReactNode }) => (
  <Button size="sm" pill variant={variant} {...rest} />
);
