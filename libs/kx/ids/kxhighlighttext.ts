export { HighlightText, type HighlightTextProps } from '../controls/highlight/highlightText.tsx';
export { splitByMatch } from '../controls/highlight/splitByMatch.ts';
