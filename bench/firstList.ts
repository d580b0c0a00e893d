// Runs in a frame of its own, where no code ran before. Hands both ways to show a list to the page that opened it.
import { createCards, showBound, showByHand, toBound } from './cards.ts';

const cards = createCards();
const bound = cards.map(toBound);

const detail = {
  work: () => showBound(document.body, bound),
  baseline: () => showByHand(document.body, cards),
};

window.frameElement?.dispatchEvent(new CustomEvent('loaded', { detail }));
