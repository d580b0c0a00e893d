import { cardCount, createCards, type List, showBound, showByHand, toBound } from './cards.ts';
import { measure } from './harness.ts';

const cards = createCards();
const createBound = () => cards.map(toBound);

function createHost(): HTMLElement {
  const host = document.createElement('main');
  document.body.append(host);
  return host;
}

type Show = Record<'work' | 'baseline', () => unknown>;

const isShow = (value: unknown): value is Show => typeof value === 'object' && value !== null && 'work' in value;

/** Opens a frame. It loads all code again, like a page that has just been opened. */
function openFrame(): Promise<{ frame: HTMLIFrameElement; show: Show }> {
  const frame = document.createElement('iframe');
  return new Promise((resolve, reject) => {
    // The event is an instance of the frame's own CustomEvent, so `instanceof` doesn't work.
    frame.addEventListener('loaded', (event) => {
      if ('detail' in event && isShow(event.detail)) resolve({ frame, show: event.detail });
    });
    document.body.append(frame);
    const page = frame.contentDocument;
    const script = page?.createElement('script');
    if (!page || !script) {
      reject(new Error('The frame has no page'));
      return;
    }
    script.type = 'module';
    script.src = new URL('firstList.ts', import.meta.url).href;
    script.addEventListener('error', () => reject(new Error('The frame did not load')));
    page.body.append(script);
  });
}

measure({
  name: `kernel/create the first ${cardCount} cards of a page`,
  goal: 3,
  prepare: openFrame,
  work: ({ show }) => show.work(),
  baseline: ({ show }) => show.baseline(),
  cleanUp: ({ frame }) => frame.remove(),
});

// Keeps a card on the page, as every real page does. Otherwise the JavaScript engine would discard its optimizations
// for bindings between the rounds.
showBound(createHost(), createBound().slice(0, 1));

measure({
  name: `kernel/create ${cardCount} cards`,
  goal: 2.5,
  prepare: () => ({ host: createHost(), bound: createBound() }),
  work: ({ host, bound }) => showBound(host, bound),
  baseline: ({ host }) => showByHand(host, cards),
  cleanUp: ({ host }) => host.remove(),
});

/** Operations on a visible list. They are repeated, because the browser's clock is too coarse for a single one. */
function actionsOn<Item>(list: List<Item>, others: readonly Item[]) {
  return {
    update: () => {
      for (let round = 0; round < 20; round++) list.setTexts(`Text ${round}`);
    },
    insertFirst: () => {
      for (const card of others.slice(0, 20)) list.insertFirst(card);
    },
    replace: () => list.replace(others),
  };
}

function measureAction(name: string, goal: number, action: keyof ReturnType<typeof actionsOn>): void {
  measure({
    name: `kernel/${name}`,
    goal,
    prepare: (side) => {
      const host = createHost();
      const actions =
        side === 'work'
          ? actionsOn(showBound(host, createBound()), createBound())
          : actionsOn(showByHand(host, cards), createCards());
      return { host, act: actions[action] };
    },
    work: ({ act }) => act(),
    baseline: ({ act }) => act(),
    cleanUp: ({ host }) => host.remove(),
  });
}

measureAction(`update one text in each of ${cardCount} cards, 20 times`, 5, 'update');
measureAction(`insert 20 cards at the top of ${cardCount}, one by one`, 5, 'insertFirst');
measureAction(`replace ${cardCount} cards`, 2.5, 'replace');

measure({
  name: `kernel/remove 5 lists of ${cardCount} cards`,
  goal: 5,
  prepare: (side) => {
    const lists = Array.from({ length: 5 }, () =>
      side === 'work' ? showBound(createHost(), createBound()) : showByHand(createHost(), cards),
    );
    return () => {
      for (const list of lists) list.remove();
    };
  },
  work: (remove) => remove(),
  baseline: (remove) => remove(),
});
