export { splitByMatch } from 'vdom-components/utils';
export { HighlightText, type HighlightTextProps } from '../controls/highlight/highlightText.tsx';
