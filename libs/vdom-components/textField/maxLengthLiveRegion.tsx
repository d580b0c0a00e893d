/*
 * Turns the counted length of a text into spoken hints through two live regions: one for the
 * remaining characters, which follows the typing with a delay, and one for the exceeded limit.
 */
import { useTranslationBundle } from '../hooks/environment.ts';
import { useDebounce } from '../hooks/useDebounce.ts';
import { LiveRegion } from '../layout/liveRegion.tsx';
import { componentTextsId } from '../translationBundle/index.ts';

interface Props {
  readonly maxLength: number;
  readonly valueLength?: number | undefined;
  readonly isMaxLengthExceeded?: boolean | undefined;
}

/** In milliseconds. */
const pauseInTyping = 500;

/** Announces to users of screen readers how many more characters fit, and immediately when the limit is exceeded. */
export function MaxLengthLiveRegion({ maxLength, valueLength = 0, isMaxLengthExceeded = false }: Props) {
  const texts = useTranslationBundle(componentTextsId);
  // With a `maxLength` of 100 and 97 characters typed, this becomes 3 once the typing pauses.
  // Without the delay, the number would change with each keystroke.
  const remaining = useDebounce(maxLength - valueLength, pauseInTyping);
  return (
    <>
      <LiveRegion>{texts.formControl_maxLengthRemaining({ CHARACTER_COUNT: String(remaining) })}</LiveRegion>
      {isMaxLengthExceeded && (
        <LiveRegion type="assertive">
          {texts.formControl_maxLengthExceeded({ MAX_LENGTH: String(maxLength) })}
        </LiveRegion>
      )}
    </>
  );
}
