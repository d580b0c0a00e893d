/*
 * Measures what the toolkit's objects cost compared with plain SVG elements made by hand. Both
 * sides draw the same grid of 5,000 labelled rectangles, and the results are compared for drawing,
 * for changing the first 500, and for pointer events. A drawing carries its own `end` function,
 * which the clean-up calls, since the toolkit has more to release than the host element. Every
 * measured step finishes by reading the position of a rectangle, which forces the layout.
 */
import { Container, Context, EventManager, OutputText, Rect, SimpleObjPeer } from 'kxs/kxplx-toolkit';
import { measure } from './harness.ts';

const SVG = 'http://www.w3.org/2000/svg';
const shapeCount = 5000;
const changedCount = 500;
const perRow = 50;

/**
 * Index 123 is in column 23 of row 2, at x = 460 and y = 24. With 50 per row, 5,000 shapes fill
 * 100 rows, which is exactly the 1000 by 1200 pixels of the host. Change these numbers together.
 */
const positionOf = (index: number) => [(index % perRow) * 20, Math.floor(index / perRow) * 12] as const;

function makeHost(): HTMLElement {
  const host = document.createElement('div');
  Object.assign(host.style, { position: 'absolute', left: '0', top: '0', width: '1000px', height: '1200px' });
  document.body.append(host);
  return host;
}

interface Drawing {
  readonly host: HTMLElement;
  readonly end: () => void;
  readonly change: () => void;
}

function drawByToolkit(host: HTMLElement): Drawing {
  const context = new Context(host);
  const picture = new Container(context);
  const items = Array.from({ length: shapeCount }, (_, index) => {
    const [x, y] = positionOf(index);
    const rect = new Rect(context, x, y, 18, 10);
    rect.setSolidFill('#5e8cbf');
    const label = new OutputText(context, `${index}`, x, y);
    picture.addChild(rect);
    picture.addChild(label);
    return { rect, label };
  });
  // The finished picture is attached in one step at the end, as in `drawByHand`, so that both
  // sides are built in the same order.
  context.getStage().addChild(picture);
  const end = () => {
    picture.destroy();
    context.destroy();
    host.remove();
  };
  const change = () => {
    for (const { rect, label } of items.slice(0, changedCount)) {
      rect.setWidth(12).setSolidFill('#8a2b62');
      label.setTextString('new');
    }
  };
  return { host, end, change };
}

function make(tag: string, attributes: Readonly<Record<string, string | number>>, text = ''): SVGElement {
  // SVG elements need their namespace. With `createElement`, the browser would make unknown HTML
  // elements and draw no shapes.
  const element = document.createElementNS(SVG, tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
  // Setting the text removes all children, so it has to happen before any are appended, as it does
  // for `svg` and `g`.
  element.textContent = text;
  return element;
}

function drawByHand(host: HTMLElement): Drawing {
  const svg = make('svg', { width: '100%', height: '100%' });
  const picture = make('g', {});
  const items = Array.from({ length: shapeCount }, (_, index) => {
    const [x, y] = positionOf(index);
    const rect = make('rect', { x, y, width: 18, height: 10, fill: '#5e8cbf' });
    // With this anchor and baseline, x and y mark the top left corner of the label, which is also
    // the corner of its rectangle.
    const text = { x, y, 'text-anchor': 'start', 'dominant-baseline': 'text-before-edge', 'aria-hidden': 'true' };
    const label = make('text', { ...text, 'unicode-bidi': 'plaintext' }, `${index}`);
    picture.append(rect, label);
    return { rect, label };
  });
  svg.append(picture);
  host.append(svg);
  // Makes the same three changes per item as the toolkit side: width, colour and text.
  const change = () => {
    for (const { rect, label } of items.slice(0, changedCount)) {
      rect.setAttribute('width', '12');
      rect.setAttribute('fill', '#8a2b62');
      label.textContent = 'new';
    }
  };
  return { host, end: () => host.remove(), change };
}

/** Includes the layout of the drawing for both sides. */
const layOut = (host: HTMLElement) => host.querySelector('rect')?.getBoundingClientRect();

/** Draws the subject in advance, so that only changes or pointer events are measured. */
function show<Subject extends { readonly host: HTMLElement }>(subject: Subject): Subject {
  layOut(subject.host);
  return subject;
}

measure({
  name: 'toolkit/draw 5,000 shapes with labels',
  // Nothing is drawn yet, so `end` does nothing at first. The measured work replaces it with the
  // function of its drawing, and the clean-up reads it only afterwards.
  prepare: () => ({ host: makeHost(), end: () => {} }),
  work: (subject) => {
    subject.end = drawByToolkit(subject.host).end;
    return layOut(subject.host);
  },
  baseline: (subject) => {
    subject.end = drawByHand(subject.host).end;
    return layOut(subject.host);
  },
  cleanUp: ({ end }) => end(),
  goal: 2,
});

function change({ host, change: apply }: Drawing): unknown {
  apply();
  return layOut(host);
}

measure({
  name: 'toolkit/change 500 of 5,000 shapes',
  prepare: (side) => show((side === 'work' ? drawByToolkit : drawByHand)(makeHost())),
  work: change,
  baseline: change,
  cleanUp: ({ end }) => end(),
  goal: 1.5,
});

interface HoverSubject {
  readonly host: HTMLElement;
  readonly nodes: readonly Element[];
  readonly end: () => void;
}

/** Creates 5,000 items that handle pointer events, or as many elements with a single listener on their host. */
function makeHoverSubject(side: 'work' | 'baseline'): HoverSubject {
  const host = makeHost();
  if (side === 'baseline') {
    const { end } = drawByHand(host);
    // One listener is enough for all shapes, because the events bubble up to the host and carry
    // their target.
    host.addEventListener('mousemove', ({ target }) => target);
    return { host, nodes: [...host.querySelectorAll('rect')], end };
  }
  const context = new Context(host);
  const picture = new Container(context);
  const events = new EventManager(context);
  events.addListeners(picture);
  for (let index = 0; index < shapeCount; index++) {
    const rect = new Rect(context, ...positionOf(index), 18, 10);
    // Ties each rectangle to its own peer, while the listeners are added once, to the container of
    // all of them.
    events.associate(rect, new SimpleObjPeer(undefined, `Item ${index}`));
    picture.addChild(rect);
  }
  context.getStage().addChild(picture);
  const end = () => {
    events.destroy();
    picture.destroy();
    context.destroy();
    host.remove();
  };
  // The rectangles can only be found after the picture is on the stage, because the search covers
  // what the host contains.
  return { host, nodes: [...host.querySelectorAll('rect')], end };
}

/** Moves the pointer from one item to the next. Browsers combine all moves between two frames into one. */
function movePointer({ host, nodes }: HoverSubject): unknown {
  // Two items with three events each make six events per run. They must bubble to reach the
  // listeners further up. The target is the node itself, whatever the coordinates say, and the
  // handlers have finished when `dispatchEvent` returns.
  for (const node of nodes.slice(0, 2)) {
    for (const type of ['mouseover', 'mousemove', 'mouseout']) {
      node.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: 10, clientY: 10 }));
    }
  }
  return layOut(host);
}

measure({
  name: 'toolkit/move the pointer over 5,000 shapes',
  prepare: (side) => show(makeHoverSubject(side)),
  work: movePointer,
  baseline: movePointer,
  cleanUp: ({ end }) => end(),
  limit: 16,
});
