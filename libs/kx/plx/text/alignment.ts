export type HorizontalAlignment = 'left' | 'center' | 'right';

/** "auto" puts the line on which the letters stand at the text's y. */
export type VerticalAlignment = 'top' | 'middle' | 'central' | 'bottom' | 'auto';
