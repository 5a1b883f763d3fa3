/*
 * Shows whether copies of the operator's files are kept in the app, and lets that be changed. All
 * parts read the same copies store through useCopies and act by calling its methods, so none keeps
 * state of its own. A press on the switch or on the introduction's button calls turn; when the
 * store then holds a question, the dialog shows it and sends the reply back through answer. The
 * progress line reads the setting that results and offers the one action that suits it.
 */
import { Button } from '../../../../kit/controls/button';
import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { SwitchField } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { copyingLine, KEEP_COPY, KEEP_COPY_CARD } from '../../facts/media/keep-copy';
import { useCopies, useOpenMedia } from './media-context';

/** The setting, how copying goes, and before it was ever used what it is for. */
export function KeepCopySetting() {
  const { copies } = useOpenMedia();
  const setting = useCopies((state) => state.setting);
  const isBusy = useCopies((state) => state.isBusy);
  const isIntroduced = useCopies((state) => state.isIntroduced);
  // Until the store has a setting nothing is drawn, so neither an "off" switch nor the
  // introduction shows before the real setting is there.
  if (!setting) return null;
  return (
    <div>
      {setting.on || isIntroduced ? (
        <SwitchField
          label={KEEP_COPY}
          checked={setting.on}
          disabled={isBusy}
          onChange={(isOn) => void copies.turn(isOn)}
        />
      ) : (
        <Introduction />
      )}
      <Progress />
      <KeepCopyDialog />
    </div>
  );
}

/**
 * Stands in for the switch while the setting is off and isIntroduced is false. "Turn on" makes the
 * same call as the switch, and is held back while the store is busy; "Not now" can be pressed even
 * then.
 */
function Introduction() {
  const { copies } = useOpenMedia();
  const isBusy = useCopies((state) => state.isBusy);
  return (
    <section className="qx-notice qx-offer" aria-label={KEEP_COPY}>
      <div className="qx-row-words">
        <div>
          <Spell>{KEEP_COPY_CARD.title}</Spell>
        </div>
        <div>
          <Spell>{KEEP_COPY_CARD.body}</Spell>
        </div>
        <span className="qx-actions">
          <Button variant="tinted" size="sm" disabled={isBusy} onClick={() => void copies.turn(true)}>
            <Spell>Turn on</Spell>
          </Button>
          <Button variant="ghost" size="sm" onClick={copies.dismissIntroduction}>
            <Spell>Not now</Spell>
          </Button>
        </span>
      </div>
    </section>
  );
}

/** What goes on, else what could be done. */
function Progress() {
  const { copies } = useOpenMedia();
  const setting = useCopies((state) => state.setting);
  const unsaved = useCopies((state) => state.unsaved);
  const isBusy = useCopies((state) => state.isBusy);
  // Falsy when there is no setting or copyingLine has nothing to tell; that decides both the
  // action below and whether anything is drawn.
  const line = setting && copyingLine(setting);
  // The order matters: copying that runs can have a line too, and must offer Cancel, not "Try
  // again". Cancel is also the one action that isBusy doesn't disable, so running work can still
  // be stopped.
  const act = setting?.copying
    ? { words: 'Cancel', run: copies.cancelCopying, disabled: false }
    : line
      ? { words: 'Try again', run: copies.copyAgain, disabled: isBusy }
      : { words: 'Save all', run: copies.saveAll, disabled: isBusy };
  // Without a line there is only something to offer when the setting is on and files are unsaved.
  // On with 3 unsaved gives "3 not saved in the app" and "Save all"; on with 0, or off with 3,
  // draws nothing.
  if (!line && (!setting?.on || unsaved === 0)) return null;
  return (
    <div className="qx-option" role="status">
      <span className="qx-detail">
        <Spell>{line ?? `${unsaved} not saved in the app`}</Spell>
      </span>
      <Button variant="inline" disabled={act.disabled} onClick={() => void act.run()}>
        <Spell>{act.words}</Spell>
      </Button>
    </div>
  );
}

/**
 * Asks what the store wants to know before it goes on, and is open exactly as long as the question
 * has words. Names are passed through a Set since they serve as keys: two files called "a.jpg" are
 * listed once.
 */
function KeepCopyDialog() {
  const { copies } = useOpenMedia();
  const words = useCopies(({ question }) => question?.words);
  if (!words) return null;
  // Null means that no choice was made, and closing the dialog counts as that too. The other
  // buttons answer with the includesHeld of their choice.
  const cancel = () => void copies.answer(null);
  return (
    <Dialog open onClose={cancel}>
      <div className="qx-dialog-body">
        <DialogTitle>
          <Spell>{words.title}</Spell>
        </DialogTitle>
        <p>
          <Spell>{words.message}</Spell>
        </p>
        {words.names.length > 0 && (
          <>
            <p className="qx-dialog-note">
              <Spell>These have been moved or deleted from where they were, so they keep their copy:</Spell>
            </p>
            <ul className="qx-dialog-details">
              {[...new Set(words.names)].map((name) => (
                <li key={name}>{name}</li>
              ))}
            </ul>
          </>
        )}
      </div>
      <div className="qx-dialog-actions">
        <Button variant="ghost" onClick={cancel}>
          <Spell>Cancel</Spell>
        </Button>
        {words.choices.map(({ label, tone, includesHeld }) => (
          <Button key={label} variant={tone} onClick={() => void copies.answer(includesHeld)}>
            <Spell>{label}</Spell>
          </Button>
        ))}
      </div>
    </Dialog>
  );
}
