/*
 * Buttons that hand the open slide's row to one of the doors, to change its media or to add a
 * sound. Neither stores anything by itself: what comes of a click is up to the door.
 */
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { PanelSection, SettingsActionButton } from '../../../../kit/panel/panel';
import { Spell } from '../../../../window/spelling/spelling';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlide } from './open-slide';

/** Another picture, film, sound or colour for the same place; taking it away is removing the slide. */
export function ChangeMedia() {
  const { row } = useOpenSlide();
  const { doors } = useSlideStore();
  return (
    <Button variant="text" className="qx-w-100" onClick={() => doors.changeMedia(row)}>
      <Icon name="rotate" />
      <Spell>Change</Spell>
    </Button>
  );
}

/**
 * Has the same title as SlideAudio, so the section reads alike with a sound and without one.
 */
export function AddAudio() {
  const { row } = useOpenSlide();
  const { doors } = useSlideStore();
  return (
    <PanelSection title="Audio">
      <SettingsActionButton icon="music" onClick={() => doors.addAudio(row)}>
        <Spell>Add audio</Spell>
      </SettingsActionButton>
    </PanelSection>
  );
}
