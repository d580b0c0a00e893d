/*
 * Defines an element for choosing a rating and connects it to the gauge that draws it. While the
 * user is choosing, `onInput` puts the candidate into `hovered` and `transientValue`, and `value`
 * stays as it is. `onCommit` then writes the choice to `value` and sets `changed` if it isn't set
 * yet.
 */
import { boolean, type ElementOf, element, number, oneOf, onlyBound, string } from 'kxs/kxelement';
import { type PropsOf, Root } from 'kxs/kxvcomponent';
import { useState } from 'preact/hooks';
import { RatingGauge as Gauge } from 'vdom-components/ratingGauge';
import { definePackElement } from '../definePackElement.ts';

const ratingGauge = element(
  'kx-c-rating-gauge',
  {
    value: number.as<number | null>().or(0).writeback(),
    max: number.or(5),
    step: number.or(1),
    size: oneOf('sm', 'md', 'lg').or('md'),
    readonly: boolean.or(false),
    disabled: boolean.or(false),
    /** True once the user has chosen a value. Only the application can reset it. */
    changed: boolean.or(false).writeback(),
    /** Value that the user is about to choose, or null. */
    transientValue: number.as<number | null>().readOnly().writeback(),
    /** Tooltip of a read-only gauge. */
    tooltip: string,
    /** Returns the tooltip of an editable gauge. */
    datatip: onlyBound<(detail: { readonly value: number | null }) => string>(),
    /** Ids, separated by spaces. */
    labelledBy: string.as<string | null>(),
    describedBy: string.as<string | null>(),
  },
  { extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label'] } },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-rating-gauge': ElementOf<typeof ratingGauge>;
  }
}

/**
 * `aria-label` isn't declared as a property of the element, only observed as a global one, so its
 * type is added here.
 */
interface RatingGaugeProps extends PropsOf<typeof ratingGauge> {
  readonly 'aria-label'?: string;
}

export const RatingGauge = definePackElement(ratingGauge, (props: RatingGaugeProps) => {
  const { value = 0, max, step, size, changed, tooltip, datatip } = props;
  const [hovered, setHovered] = useState<number | null>(null);
  // A preview of 0 counts too, since `??` doesn't skip it. With a stored 2 and a preview of 4, the
  // gauge shows 4, and 2 again once `hovered` is null.
  const displayedValue = hovered ?? value;
  return (
    <Root>
      <Gauge
        {...{ max, step, size, tooltip }}
        value={displayedValue}
        isReadonly={props.readonly}
        isDisabled={props.disabled}
        datatip={datatip?.({ value: displayedValue })}
        accessibleLabel={props['aria-label']}
        ariaLabelledBy={props.labelledBy ?? undefined}
        ariaDescribedBy={props.describedBy ?? undefined}
        onInput={({ value: next }) => {
          setHovered(next);
          props.onTransientValueChanged?.(next);
        }}
        onCommit={({ value: next }) => {
          // `hovered` is left alone here. The preview lasts until `onInput` delivers null.
          props.onValueChanged?.(next);
          if (!changed) props.onChangedChanged?.(true);
        }}
      />
    </Root>
  );
});
