export type HorizontalAlignment = 'left' | 'center' | 'right';

/** "auto" puts the baseline at the y of the text. */
export type VerticalAlignment = 'top' | 'middle' | 'central' | 'bottom' | 'auto';
