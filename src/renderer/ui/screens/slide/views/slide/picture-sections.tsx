/*
 * Shows how the open slide's picture is fitted, reading the choice from the form and sending a new
 * one back through `change`.
 */
import { IMAGE_DISPLAY_LABEL, ImageFitChoice } from '../../../../kit/background/image-fit-choice';
import { PanelSection } from '../../../../kit/panel/panel';
import { useOpenSlide } from './open-slide';

export function ImageDisplay() {
  const { form, change } = useOpenSlide();
  return (
    <PanelSection title={IMAGE_DISPLAY_LABEL}>
      <ImageFitChoice value={form.imageFit} onChange={(imageFit) => change({ imageFit })} />
    </PanelSection>
  );
}
