/*
 * Builds one list of cards in two ways, from a compiled template with bindings and with direct DOM
 * calls, and returns both behind the same `List` operations. The `elements` table drives both: a
 * row's position is also the index of the slot that fills that element. On the bound side, cards
 * first pass through `toBound`, and later changes are writes to observables. The other side keeps
 * references to the elements that it has to change. In both, `remove` empties the whole host, so a
 * host should hold nothing else.
 */
import { compileView } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { type Observable, observable, observableArray } from 'kxs/kxobservable';

/**
 * Number of cards. Each has 12 elements and 64 values, and is created both by the framework's bindings and by
 * hand-written code.
 */
export const cardCount = 200;

/** Elements of a card, each with the index of its parent. */
const elements = [
  ['li', -1],
  ['header', 0],
  ['b', 1],
  ['span', 1],
  ['small', 1],
  ['div', 0],
  ['p', 5],
  ['em', 5],
  ['footer', 0],
  ['button', 8],
  ['button', 8],
  ['button', 8],
] as const;

/**
 * An element is a leaf if no row names it as its parent, which leaves out 0, 1, 5 and 8. Every
 * element has 4 attributes and the 8 leaves also have a text and a colour, so a card has 12 * 4 +
 * 8 * 2 = 64 values.
 */
const isLeaf = (index: number) => !elements.some(([, parent]) => parent === index);

interface Slot<Value> {
  readonly className: Value;
  readonly title: Value;
  readonly label: Value;
  readonly key: Value;
  readonly text: Value;
  readonly colour: Value;
}

export type Card = readonly Slot<string>[];
type BoundCard = readonly Slot<Observable<string>>[];

export function createCards(): readonly Card[] {
  return Array.from({ length: cardCount }, (_, card) =>
    elements.map((_, index) => ({
      className: `part-${index} row-${card}`,
      title: `Card ${card}`,
      label: `Part ${index} of card ${card}`,
      key: `${card}-${index}`,
      text: `Text ${index} of card ${card}`,
      colour: card % 2 === 0 ? 'rgb(0, 0, 0)' : 'rgb(9, 9, 9)',
    })),
  );
}

/**
 * Each value gets its own observable, so one text can change without replacing the card. The text
 * and colour of elements with children are filled too, but no binding reads them.
 */
export const toBound = (card: Card): BoundCard =>
  card.map((slot) => ({
    className: observable(slot.className),
    title: observable(slot.title),
    label: observable(slot.label),
    key: observable(slot.key),
    text: observable(slot.text),
    colour: observable(slot.colour),
  }));

/** Operations on a list of cards, for both implementations. */
export interface List<Item> {
  replace(cards: readonly Item[]): void;
  insertFirst(card: Item): void;
  setTexts(text: string): void;
  remove(): void;
}

/**
 * This is 2, the `b` element, so `setTexts` changes the same element here as the
 * `querySelector('b')` in `showByHand`.
 */
const firstLeaf = elements.findIndex((_, index) => isLeaf(index));

function markupOf(index: number): string {
  // For index 2 and `text` this gives `[[card.data[2].text]]`. The name `card` has to match
  // `data-kx-as` in the markup of the list.
  const value = (name: string) => `[[card.data[${index}].${name}]]`;
  const attributeBindings = `:class="${value('className')}" :title="${value('title')}" :aria-label="${value('label')}" :data-key="${value('key')}"`;
  const [tag] = elements[index] ?? [];
  // Recurses into the rows that have this element as their parent, in table order, so siblings
  // keep the order of the table.
  const inner = elements.map(([, parent], child) => (parent === index ? markupOf(child) : '')).join('');
  return isLeaf(index)
    ? `<${tag} ${attributeBindings} :style.color="${value('colour')}"><kx-bind-text value="${value('text')}"></kx-bind-text></${tag}>`
    : `<${tag} ${attributeBindings}>${inner}</${tag}>`;
}

const markup = `<ul><kx-bind-for-each data="[[cards]]"><template data-kx-as="card">${markupOf(0)}</template></kx-bind-for-each></ul>`;

let view: ReturnType<typeof compileView> | undefined;

export function showBound(host: Element, first: readonly BoundCard[]): List<BoundCard> {
  // The markup is only compiled on the first call. Later calls bind a new copy of the same view.
  view ??= compileView(HtmlUtils.stringToNodeArray(markup));
  const cards = observableArray(first);
  const copy = view.copy();
  const unbind = copy.bind({ $data: { cards } });
  host.append(copy.content);
  return {
    replace: (next) => {
      cards.value = next;
    },
    insertFirst: (card) => cards.unshift(card),
    setTexts: (text) => {
      for (const card of cards.value) {
        const slot = card[firstLeaf];
        if (slot) slot.text.value = text;
      }
    },
    remove: () => {
      unbind();
      host.replaceChildren();
    },
  };
}

function build(card: Card): HTMLElement {
  const built: HTMLElement[] = [];
  for (const [index, [tag, parent]] of elements.entries()) {
    const element = document.createElement(tag);
    const slot = card[index];
    if (!slot) continue;
    element.className = slot.className;
    element.title = slot.title;
    element.setAttribute('aria-label', slot.label);
    element.setAttribute('data-key', slot.key);
    if (leaves.has(index)) {
      element.style.color = slot.colour;
      element.textContent = slot.text;
    }
    // The root has parent -1, where the array has nothing, so it isn't appended anywhere. Other
    // parents are found because they stand before their children in the table and each element has
    // a slot, which keeps positions here equal to table indexes.
    built[parent]?.append(element);
    built.push(element);
  }
  const [root] = built;
  if (!root) throw new Error('A card has no elements');
  return root;
}

/**
 * Calculated once, so that `build` doesn't search the table again for each element of each card.
 */
const leaves = new Set(elements.flatMap((_, index) => (isLeaf(index) ? [index] : [])));

export function showByHand(host: Element, first: readonly Card[]): List<Card> {
  const list = document.createElement('ul');
  let texts: Element[] = [];
  const show = (cards: readonly Card[]) => {
    const built = cards.map(build);
    texts = built.flatMap((root) => root.querySelector('b') ?? []);
    list.replaceChildren(...built);
  };
  show(first);
  host.append(list);
  return {
    replace: show,
    insertFirst: (card) => list.prepend(build(card)),
    setTexts: (text) => {
      for (const element of texts) element.textContent = text;
    },
    remove: () => host.replaceChildren(),
  };
}
