/*
 * Wraps a `Chip` to display a number of selected values, capped for sight but exact in its label.
 * Props that aren't needed here go to the chip unchanged, such as `isSelected` and `onToggle`.
 */
import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { Chip, type ChipProps } from '../visuals/chip.tsx';

interface Props extends Omit<ChipProps, 'children'> {
  /** Number of selected values. */
  readonly count?: number | undefined;
  /**
   * The three handlers are attached to the element around the chip, where they receive its events
   * as these bubble up.
   */
  readonly onKeyDown?: ((event: KeyboardEvent) => void) | undefined;
  readonly onKeyUp?: ((event: KeyboardEvent) => void) | undefined;
  readonly onMouseDown?: ((event: MouseEvent) => void) | undefined;
}

const maxShownCount = 99;

/** Shows the number of selected values, and switches between these and the full list. */
export function SelectMultipleCountChip(props: Props) {
  const { accessibleLabel, count = 0, onKeyDown, onKeyUp, onMouseDown, ...chip } = props;
  const texts = useTranslationBundle(componentTextsId);
  const selected = texts.selectMultiple_valuesSelected({ VALUE_COUNT: String(count) });
  // The label replaces the visible text for screen readers, so it contains the full count: 120,
  // where the chip shows 99 and a plus.
  const label = `${accessibleLabel ? `${accessibleLabel}. ` : ''}${selected} ${texts.selectMultiple_showSelectedValues()}`;
  return (
    <div class="kx-select-multiple-count" {...{ onKeyDown, onKeyUp, onMouseDown }}>
      <Chip {...chip} accessibleLabel={label}>
        {count > maxShownCount ? texts.selectMultiple_countPlus({ COUNT: String(maxShownCount) }) : count}
      </Chip>
    </div>
  );
}
