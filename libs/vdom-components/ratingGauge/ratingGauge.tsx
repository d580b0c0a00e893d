/*
 * Draws the gauge as a slider for assistive technology. What it shows comes from the `value` prop:
 * `useChoice` supplies handlers that report a choice, but the stars change only when the owner
 * passes a new value. The one state kept here is whether the pointer is on the gauge, which the
 * tooltip needs.
 */
import { useState } from 'preact/hooks';
import { classNames } from '../utils/classNames.ts';
import { useChoice } from './useChoice.ts';
import './ratingGauge.css';

interface RatingGaugeProps {
  readonly value?: number | null | undefined;
  readonly max?: number | undefined;
  /**
   * The maximum can be chosen even if it's no multiple: 5 in steps of 2 allows 0, 2, 4 and 5.
   */
  readonly step?: number | undefined;
  readonly size?: 'sm' | 'md' | 'lg' | undefined;
  readonly isReadonly?: boolean | undefined;
  readonly isDisabled?: boolean | undefined;
  /** Tooltip of a read-only gauge. */
  readonly tooltip?: string | undefined;
  /** Tooltip of an editable gauge. */
  readonly datatip?: string | undefined;
  readonly accessibleLabel?: string | undefined;
  readonly ariaLabelledBy?: string | undefined;
  readonly ariaDescribedBy?: string | undefined;
  /** Called with the value that the user is about to choose, or null when there no longer is one. */
  readonly onInput?: ((detail: { readonly value: number | null }) => void) | undefined;
  /**
   * Called on release, Enter or Tab, and only if there is a choice, so never with null.
   */
  readonly onCommit?: ((detail: { readonly value: number }) => void) | undefined;
}

/** Shows a value as stars, and lets the user choose another one. */
export function RatingGauge({
  value = 0,
  max = 5,
  step = 1,
  size = 'md',
  isReadonly = false,
  isDisabled = false,
  tooltip,
  datatip,
  accessibleLabel,
  ariaLabelledBy,
  ariaDescribedBy,
  onInput,
  onCommit,
}: RatingGaugeProps) {
  const handlers = useChoice({ isLocked: isReadonly || isDisabled, value, max, step, onInput, onCommit });
  const [isPointedAt, setPointedAt] = useState(false);
  const tip = isReadonly ? tooltip : datatip;
  // The default covers only undefined, so null becomes 0 here. A value of 3.5 out of 5 fills 70%,
  // and 7 out of 5 is cut to 100%. With a maximum of 0, 0 / 0 is NaN, which `|| 0` turns into an
  // empty gauge.
  const share = Math.min(Math.max(0, (value ?? 0) / max || 0), 1);
  return (
    <div
      class={classNames(['kx-rating-gauge', `kx-rating-gauge-${size}`, isDisabled && 'kx-rating-gauge-disabled'])}
      onPointerEnter={() => setPointedAt(true)}
      onPointerLeave={() => setPointedAt(false)}
    >
      <div
        class="kx-rating-gauge-scale"
        role="slider"
        tabIndex={isDisabled ? undefined : 0}
        aria-valuemin={0}
        aria-valuemax={max}
        aria-valuenow={value ?? 0}
        aria-readonly={isReadonly}
        aria-disabled={isDisabled}
        aria-label={accessibleLabel}
        aria-labelledby={ariaLabelledBy}
        aria-describedby={ariaDescribedBy}
        {...handlers}
      >
        <Stars count={Math.ceil(max)} />
        <div class="kx-rating-gauge-value" style={{ inlineSize: `${share * 100}%` }}>
          <Stars count={Math.ceil(max)} />
        </div>
      </div>
      {isPointedAt && tip && (
        <div class="kx-rating-gauge-tip" role="tooltip">
          {tip}
        </div>
      )}
    </div>
  );
}

/**
 * Hidden from assistive technology, which would otherwise read out the icon names. `Array.from`
 * drops fractions of a length, so the caller rounds up first.
 */
function Stars({ count }: { readonly count: number }) {
  return (
    <span class="kx-rating-gauge-stars vkm-icon" aria-hidden="true">
      {Array.from({ length: count }, (_each, index) => (
        <span key={index}>star_full</span>
      ))}
    </span>
  );
}
