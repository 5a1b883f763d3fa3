/*
 * Puts an info button on the media page and, once it is pressed, a dialog that explains how the
 * operator's files are handled. Whether it is open is the component's own state, while the text
 * comes from aboutMyMedia as pairs of heading and body, worked out from the extensions in the
 * media store.
 */
import { useState } from 'react';
import { Button } from '../../../../kit/controls/button';
import { IconButton } from '../../../../kit/controls/icon-button';
import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { Spell } from '../../../../window/spelling/spelling';
import { aboutMyMedia } from '../../facts/media/keep-copy';
import { useMedia } from './media-context';

const TITLE = 'About My Media';

export function AboutButton() {
  // Taken from the store and not fixed, so the text follows the extensions. useMedia throws
  // without a MediaContext above.
  const extensions = useMedia((state) => state.extensions);
  const [isOpen, setIsOpen] = useState(false);
  // Shared by the Done button and the dialog's own onClose, so both ways out do the same.
  const close = () => setIsOpen(false);
  return (
    <>
      <IconButton icon="circle-info" label={TITLE} className="qx-edge-end" onClick={() => setIsOpen(true)} />
      <Dialog open={isOpen} harmless onClose={close}>
        <div className="qx-dialog-body">
          <DialogTitle>
            <Spell>{TITLE}</Spell>
          </DialogTitle>
          {aboutMyMedia(extensions).map(([heading, body]) => (
            <section key={heading}>
              <strong>
                <Spell>{heading}</Spell>
              </strong>
              <p>
                <Spell>{body}</Spell>
              </p>
            </section>
          ))}
        </div>
        <div className="qx-dialog-actions">
          <Button variant="primary" onClick={close}>
            <Spell>Done</Spell>
          </Button>
        </div>
      </Dialog>
    </>
  );
}
