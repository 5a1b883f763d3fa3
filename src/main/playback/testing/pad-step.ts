/*
 * Stands in for the step that expands a slide list, putting predictable pad slides after each
 * slide whose transition is of type auto_pad. Slides with another transition pass through
 * unchanged. The number in a pad's id counts up for as long as the step lives, so a second
 * expansion by the same step gives new ids.
 */
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';
import type { RuntimeBridge } from '../expansion/runtime-bridge';
import { connector, film } from './slides';

/** An expansion step that has a pad in every key but H: one for each end of a bridge, of which the last holds. */
export function createPadStep(covers: () => boolean = () => true): RuntimeBridge {
  let made = 0;

  function pad(musicKey: string, isLast: boolean): PreparedSlide {
    made += 1;
    return film(`pseudo_pad_${musicKey}_${made}`, {
      fileId: `pad-${musicKey}`,
      mediaType: 'audio',
      musicKey,
      isPseudo: true,
      padPurpose: 'talk',
      loop: true,
      frameDuration: isLast ? null : 15,
      transition: connector(),
    });
  }

  return {
    name: 'pads',
    padCoversSlide: covers,
    runtimeBridgeConfig: () => '{"mode":"hold"}',
    runtimeBridgeEntry: (config) => (config === null ? null : connector({ overlapDuration: 5 })),
    expand: (slides) =>
      slides.flatMap((slide, place) => {
        if (slide.transition?.type !== 'auto_pad') return slide;
        // The Set makes one pad do where both slides share a key: G before G gives one, G before D
        // gives two. After the last slide the second key is undefined and drops out.
        const keys = [...new Set([slide.musicKey, slides[place + 1]?.musicKey])].filter((key) => key && key !== 'H');
        if (keys.length === 0) return { ...slide, transition: null };
        const pads = keys.map((key, number) => pad(key ?? '', number === keys.length - 1));
        return [{ ...slide, transition: connector({ overlapDuration: 5 }) }, ...pads];
      }),
  };
}
