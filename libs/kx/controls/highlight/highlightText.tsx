import { splitByMatch } from 'vdom-components/utils';
import { registerCustomElement } from '../../vdom/customElement.ts';
import './highlight.css';

export interface HighlightTextProps {
  readonly text?: string;
  readonly matchText?: string;
}

/** Shows a text and highlights all matches of a search. */
export const HighlightText = registerCustomElement<HighlightTextProps>(
  'kx-highlight-text',
  ({ text = '', matchText = '' }) =>
    // Every second part is a match.
    splitByMatch(text, matchText).map((part, index) => (index % 2 === 1 ? <mark>{part}</mark> : part)),
  'HighlightText',
  { properties: { text: { type: 'string', value: '' }, matchText: { type: 'string', value: '' } } },
  { text: '', matchText: '' },
);
