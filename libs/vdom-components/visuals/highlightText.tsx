import { splitByMatch } from '../utils/splitByMatch.ts';
import './highlightText.css';

interface Props {
  readonly children?: string | undefined;
  readonly matchText?: string | undefined;
}

/** Shows a text in which all matches are highlighted. */
export function HighlightText({ children = '', matchText = '' }: Props) {
  const parts = splitByMatch(children, matchText);
  return <>{parts.map((part, index) => (index % 2 === 1 ? <mark class="kx-highlight">{part}</mark> : part))}</>;
}
