export { Chip, type ChipProps } from './chip.tsx';
export { HighlightText } from './highlightText.tsx';
