/*
 * Defines an element that shows progress as a bar. `toProgress` converts the properties shared
 * with the circle, so that -1 becomes "indeterminate".
 */
import { type ElementOf, element, oneOf } from 'kxs/kxelement';
import { Root } from 'kxs/kxvcomponent';
import { ProgressBar as Bar } from 'vdom-components/progress';
import { definePackElement } from '../definePackElement.ts';
import { progressDetails, progressProperties, toProgress } from './properties.ts';
import './progress.css';

const progressBar = element(
  'kx-c-progress-bar',
  { ...progressProperties, edge: oneOf('none', 'top').or('none') },
  progressDetails,
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-progress-bar': ElementOf<typeof progressBar>;
  }
}

/**
 * `toProgress` returns only the shared properties, so `edge` is passed on separately.
 */
export const ProgressBar = definePackElement(progressBar, ({ edge, ...progress }) => (
  <Root>
    <Bar {...toProgress(progress)} edge={edge} />
  </Root>
));
