import { registerCustomElement } from '../../vdom/customElement.ts';
import { type ProgressProps, progressMetadata, progressRoot } from './progressRoot.tsx';

/** A line that fills from its start. */
export const ProgressBar = registerCustomElement<ProgressProps>(
  'kx-progress-bar',
  ({ value = 0 }) =>
    progressRoot({
      class: 'kx-progress-bar',
      value,
      children: (
        <div class="kx-progress-bar-value" style={{ inlineSize: value < 0 ? '' : `${Math.min(value, 100)}%` }} />
      ),
    }),
  'ProgressBar',
  progressMetadata,
  { value: 0 },
);
