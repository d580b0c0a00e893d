import { ProgressRing } from 'vdom-components/progress';
import { type ElementOf, element } from '../../elements/element.ts';
import { oneOf } from '../../elements/property.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { progressProperties, progressRoot } from './progressRoot.tsx';

const kxProgressCircle = element('kx-progress-circle', {
  ...progressProperties,
  size: oneOf('sm', 'md', 'lg').or('md'),
});

declare global {
  interface HTMLElementTagNameMap {
    'kx-progress-circle': ElementOf<typeof kxProgressCircle>;
  }
}

/** A ring that fills clockwise from the top. If the progress is unknown, a part of the ring rotates. */
export const ProgressCircle = defineComponent(kxProgressCircle, ({ value = 0, size = 'md' }) =>
  progressRoot({
    class: 'kx-progress-circle',
    value,
    children: <ProgressRing share={value < 0 ? undefined : Math.min(value / 100, 1)} size={size} />,
  }),
);
