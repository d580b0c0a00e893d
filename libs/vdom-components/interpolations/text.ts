/*
 * Turns textAlign into a class. A value outside the list, such as "center", adds none.
 */
import { classOf, classTable } from './interpolation.ts';
import './text.css';

export const textAligns = ['start', 'end', 'right'] as const;

export const textAlignStyles = classTable('kx-text-align', textAligns);
export const textStyles = { textAlign: textAlignStyles };

export const textInterpolations = { textAlign: classOf('textAlign', textAlignStyles) };
