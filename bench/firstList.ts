// Runs in a new frame, where no other code has run before. Passes both implementations of a list to the page that
// opened the frame.
import { createCards, showBound, showByHand, toBound } from './cards.ts';

const cards = createCards();
const bound = cards.map(toBound);

const detail = {
  work: () => showBound(document.body, bound),
  baseline: () => showByHand(document.body, cards),
};

window.frameElement?.dispatchEvent(new CustomEvent('loaded', { detail }));
