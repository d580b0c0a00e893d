import { type ElementOf, element } from '../../elements/element.ts';
import { oneOf } from '../../elements/property.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { progressProperties, progressRoot } from './progressRoot.tsx';

const sizes = { sm: { width: 24, stroke: 3 }, md: { width: 44, stroke: 5 }, lg: { width: 64, stroke: 5 } } as const;

const kxProgressCircle = element('kx-progress-circle', {
  ...progressProperties,
  size: oneOf('sm', 'md', 'lg').or('md'),
});

declare global {
  interface HTMLElementTagNameMap {
    'kx-progress-circle': ElementOf<typeof kxProgressCircle>;
  }
}

/** A ring that fills from its top. Without a value, a part of it goes round. */
export const ProgressCircle = defineComponent(kxProgressCircle, ({ value = 0, size = 'md' }) => {
  const { width, stroke } = sizes[size];
  const circle = { cx: width / 2, cy: width / 2, r: (width - stroke) / 2, 'stroke-width': stroke, pathLength: 100 };
  const filled = value < 0 ? 25 : Math.min(value, 100);
  return progressRoot({
    class: 'kx-progress-circle',
    value,
    children: (
      <svg viewBox={`0 0 ${width} ${width}`} width={width} height={width} aria-hidden="true">
        <circle {...circle} class="kx-progress-circle-track" />
        <circle {...circle} class="kx-progress-circle-value" stroke-dasharray={`${filled} 100`} />
      </svg>
    ),
  });
});
