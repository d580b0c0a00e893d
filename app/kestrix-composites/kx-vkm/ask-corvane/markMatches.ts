import { util } from 'vkcore';

const lines = ['primary', 'secondary', 'tertiary', 'footer1', 'footer2', 'footer3']
  .flatMap((slot) => [`.ask-corvane-search-${slot}-item`, `.selector-card-${slot}-item`])
  .concat('.ask-corvane-reason')
  .join();

/** Returns where the text contains the searched one. Like a search, finds "o'sullivan" in "O’Sullivan". */
export function findMatch(text: string, searchText: string): readonly [start: number, end: number] | undefined {
  const characters = text.split('').flatMap((character, index) =>
    util
      .foldText(character)
      .split('')
      .map((folded) => ({ folded, index })),
  );
  const searched = util.foldText(searchText);
  const start = characters
    .map(({ folded }) => folded)
    .join('')
    .indexOf(searched);
  const [first, last] = [characters[start], characters[start + searched.length - 1]];
  return first && last && [first.index, last.index + 1];
}

/** Moves the existing characters into a `mark` element, so that they're never parsed as markup. */
function markFirst(line: Element, searchText: string): void {
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    // Skips icons, whose text is the icon's name.
    if (text.parentElement?.closest('.vkm-icon')) continue;
    const match = findMatch(text.textContent ?? '', searchText);
    if (!match) continue;
    const range = new Range();
    range.setStart(text, match[0]);
    range.setEnd(text, match[1]);
    range.surroundContents(document.createElement('mark'));
    return;
  }
}

/**
 * Marks only the first match in each line of the cards. This splits the texts, so the cards can't be updated with other
 * values afterwards.
 */
export function markMatches(cards: Element, searchText: string): void {
  for (const line of cards.querySelectorAll(lines)) {
    const mark = line.querySelector('mark');
    if (mark?.textContent.toLowerCase() === searchText.toLowerCase()) continue;
    mark?.replaceWith(...mark.childNodes);
    line.normalize();
    if (searchText) markFirst(line, searchText);
  }
}
