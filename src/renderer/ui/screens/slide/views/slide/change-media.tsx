import { useStore } from 'zustand';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ArrivingFile } from '../../../../kit/file-card/arriving-file';
import { PanelSection, SettingsActionButton } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { mediaWaits } from '../../../playlists/editor';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from './open-slide';

/** The file that was chosen for the slide and is still on its way. */
export const useMediaWait = (slideId: string) => useStore(mediaWaits.held, (waits) => waits[slideId]);

/** Another picture, film, sound or colour for the same place; taking it away is removing the slide. */
export function ChangeMedia() {
  const { row } = useOpenSlide();
  const { doors } = useSlideStore();
  const wait = useMediaWait(row.id);
  if (wait) return <ArrivingFile {...wait} />;
  return (
    <Button variant="text" className="qx-w-100" onClick={() => doors.changeMedia(row)}>
      <Icon name="rotate" />
      <Spell>Change</Spell>
    </Button>
  );
}

export function AddAudio() {
  const { row } = useOpenSlide();
  const { doors } = useSlideStore();
  const wait = useMediaWait(row.id);
  return (
    <PanelSection title="Audio">
      {wait ? (
        <ArrivingFile {...wait} />
      ) : (
        <SettingsActionButton icon="music" onClick={() => doors.addAudio(row)}>
          <Spell>Add audio</Spell>
        </SettingsActionButton>
      )}
    </PanelSection>
  );
}
