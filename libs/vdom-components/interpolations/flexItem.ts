/*
 * Lets a child of a flexbox set its alignment by class, and its flex and order by inline style.
 */
import { classOf, classTable, styleOf } from './interpolation.ts';
import './flexItem.css';

export const alignSelfs = ['baseline', 'center', 'end', 'start', 'inherit', 'initial', 'stretch'] as const;

export const flexitemStyles = { alignSelf: classTable('kx-align-self', alignSelfs) };

/**
 * A 0 is kept, since styleOf leaves out only undefined.
 */
export const flexitemInterpolations = {
  alignSelf: classOf('alignSelf', flexitemStyles.alignSelf),
  flex: styleOf<'flex', string | number>('flex'),
  order: styleOf<'order', number>('order'),
};
