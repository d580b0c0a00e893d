/*
 * Defines the `kx-progress-bar` element. `progressRoot` supplies the attributes for screen
 * readers, and the fill gets the value as a share: 50 becomes 0.5, 120 is capped at 1, and a
 * negative value becomes undefined.
 */
import { ProgressFill } from 'vdom-components/progress';
import { type ElementOf, element } from '../../elements/element.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { progressProperties, progressRoot } from './progressRoot.tsx';

const kxProgressBar = element('kx-progress-bar', progressProperties);

declare global {
  interface HTMLElementTagNameMap {
    'kx-progress-bar': ElementOf<typeof kxProgressBar>;
  }
}

/** A bar that fills from its start. */
export const ProgressBar = defineComponent(kxProgressBar, ({ value = 0 }) =>
  progressRoot({
    class: 'kx-progress-bar',
    value,
    children: <ProgressFill share={value < 0 ? undefined : Math.min(value / 100, 1)} />,
  }),
);
