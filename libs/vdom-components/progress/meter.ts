import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';

export interface ProgressProps {
  /** "indeterminate" if the progress is unknown. */
  readonly value?: number | 'indeterminate' | undefined;
  readonly max?: number | undefined;
  /** Name of the work for screen readers. Defaults to "In Progress". */
  readonly accessibleLabel?: string | undefined;
}

/** Returns the completed share, from 0 to 1. */
export function shareOf(value: number, max: number): number {
  // With a maximum of 0, there is nothing to do, and the progress counts as 0.
  return Math.min(Math.max(0, value / max || 0), 1);
}

/** Returns the attributes for screen readers, and the share to draw. */
export function useMeter({ value = 0, max = 100, accessibleLabel }: ProgressProps) {
  const label = accessibleLabel || useTranslationBundle(componentTextsId).progressIndeterminate();
  const attributes = { role: 'progressbar', 'aria-label': label } as const;
  return value === 'indeterminate'
    ? { share: undefined, attributes: { ...attributes, 'aria-valuetext': label } }
    : {
        share: shareOf(value, max),
        attributes: { ...attributes, 'aria-valuemin': 0, 'aria-valuemax': max, 'aria-valuenow': value },
      };
}
