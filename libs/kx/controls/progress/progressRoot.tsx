import type { ComponentChildren } from 'preact';
import { number } from '../../elements/property.ts';
import { Root } from '../../vdom/root.ts';

export const progressProperties = {
  /** In percent. Negative if the progress is unknown. */
  value: number.or(0),
};

interface ProgressRootProps {
  readonly class: string;
  readonly value: number;
  readonly children: ComponentChildren;
}

/** Renders the element with its attributes for screen readers. */
export function progressRoot({ class: className, value, children }: ProgressRootProps) {
  const isKnown = value >= 0;
  return (
    <Root
      class={`${className}${isKnown ? '' : ' kx-progress-indeterminate'}`}
      role="progressbar"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={isKnown ? Math.round(Math.min(value, 100)) : undefined}
    >
      {children}
    </Root>
  );
}
