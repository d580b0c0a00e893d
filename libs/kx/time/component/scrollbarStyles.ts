import { CSSStyle } from '../../plx/style/cssStyle.ts';

export const SCROLLBAR_PADDING = 4;

const STYLE = 'height: 3px; width: 3px; color: var(--edge, #9e9e9e); background-color: var(--sky-2, #f0f0f0)';

/** Of the bars along the time and across it. */
export const createScrollbarStyle = (): CSSStyle => new CSSStyle(STYLE);
