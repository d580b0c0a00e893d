import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';

export interface ProgressProps {
  /** "indeterminate" while the progress is unknown. */
  readonly value?: number | 'indeterminate' | undefined;
  readonly max?: number | undefined;
  /** What is going on. Readers say "In Progress" without it. */
  readonly accessibleLabel?: string | undefined;
}

/** How much of it is done, from 0 to 1. */
export function shareOf(value: number, max: number): number {
  // Without anything to do there is nothing done either.
  return Math.min(Math.max(0, value / max || 0), 1);
}

/** What readers of the screen get to know, and the share to draw. */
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
