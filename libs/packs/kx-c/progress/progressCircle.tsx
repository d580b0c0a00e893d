/*
 * Defines an element that shows progress as a circle. Value, max and aria-valuetext go through
 * `toProgress`, which turns -1 into "indeterminate", while `size` is passed on as it is and is
 * "md" by default.
 */
import { type ElementOf, element, oneOf } from 'kxs/kxelement';
import { Root } from 'kxs/kxvcomponent';
import { ProgressCircle as Circle } from 'vdom-components/progress';
import { definePackElement } from '../definePackElement.ts';
import { progressDetails, progressProperties, toProgress } from './properties.ts';
import './progress.css';

const progressCircle = element(
  'kx-c-progress-circle',
  { ...progressProperties, size: oneOf('sm', 'md', 'lg').or('md') },
  progressDetails,
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-progress-circle': ElementOf<typeof progressCircle>;
  }
}

export const ProgressCircle = definePackElement(progressCircle, ({ size, ...progress }) => (
  <Root>
    <Circle {...toProgress(progress)} size={size} />
  </Root>
));
