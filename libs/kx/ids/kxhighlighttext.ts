export { HighlightText, type HighlightTextProps } from '../controls/highlight/highlightText.tsx';
