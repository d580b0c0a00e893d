/*
 * Turns direction and wrap into classes. A value outside the lists adds none.
 */
import { classOf, classTable } from './interpolation.ts';
import './flexbox.css';

export const directions = ['row', 'column'] as const;
/**
 * Each value is the end of a class name, so it must match the style sheet.
 */
export const wraps = ['nowrap', 'wrap', 'reverse', 'inherit', 'initial'] as const;

export const flexboxStyles = {
  direction: classTable('kx-direction', directions),
  wrap: classTable('kx-wrap', wraps),
};

export const flexboxInterpolations = {
  direction: classOf('direction', flexboxStyles.direction),
  wrap: classOf('wrap', flexboxStyles.wrap),
};
