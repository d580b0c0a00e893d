import { number } from 'kxs/kxelement';

export const progressProperties = {
  /** -1 if the progress is unknown. */
  value: number.or(0),
  max: number.or(100),
};

export const progressDetails = { extension: { _OBSERVED_GLOBAL_PROPS: ['aria-valuetext'] } } as const;

interface Progress {
  readonly value?: number | undefined;
  readonly max?: number | undefined;
  readonly 'aria-valuetext'?: string | undefined;
}

/** Converts the element's properties to those of the bar and the circle in `vdom-components`. */
export const toProgress = ({ value, max, 'aria-valuetext': accessibleLabel }: Progress) => ({
  value: value === -1 ? ('indeterminate' as const) : value,
  max,
  accessibleLabel,
});
