import { copyLooks, type DragPicture } from './dragPicture.ts';
import { EdgeScroll, viewAround } from './edgeScroll.ts';

type Place = Pick<Touch, 'clientX' | 'clientY' | 'screenX' | 'screenY'>;

/** Where and when a finger came down. */
export type FirstTouch = Place & Pick<Touch, 'target' | 'identifier'>;

/** Browsers show the picture of a drag only when it is one of their own. */
function catchPicture(dataTransfer: DataTransfer): () => DragPicture | undefined {
  let picture: DragPicture | undefined;
  dataTransfer.setDragImage = (image, x, y) => {
    const { width, height } = image.getBoundingClientRect();
    const element = copyLooks(image);
    Object.assign(element.style, { boxSizing: 'border-box', width: `${width}px`, height: `${height}px`, margin: '0' });
    picture = { element, corner: { x, y } };
  };
  return () => picture;
}

/** Browsers make one by themselves where no listener does. */
function pictureOf(source: Element, { clientX, clientY }: Place): DragPicture {
  const { left, top } = source.getBoundingClientRect();
  const element = copyLooks(source);
  element.style.background = 'var(--surface)';
  element.style.boxShadow = 'var(--shadow-card)';
  return { element, corner: { x: clientX - left, y: clientY - top } };
}

/**
 * Drags by a finger that has rested on an item, where browsers would only drag after a longer rest, or never. All who take part hear
 * of it by the events of a native drag. Undefined when there is nothing to drag; else what calls the drag off.
 * Without `createPicture`, the one that a listener set in the event is shown.
 */
export function dragByTouch(touch: FirstTouch, createPicture?: () => DragPicture): (() => void) | undefined {
  const node = touch.target;
  const source = node instanceof Element ? node.closest('[draggable="true"]') : null;
  if (!source) return undefined;
  const dataTransfer = new DataTransfer();
  const getPicture = createPicture ?? catchPicture(dataTransfer);
  const fire = (type: string, target: Element, { clientX, clientY, screenX, screenY }: Place): boolean => {
    // Without the window, its place on the page would leave out how far that is scrolled.
    const view = window;
    const init = { dataTransfer, view, clientX, clientY, screenX, screenY, bubbles: true, cancelable: true };
    return target.dispatchEvent(new DragEvent(type, init));
  };
  if (!fire('dragstart', source, touch)) return undefined;

  const { element, corner } = getPicture() ?? pictureOf(source, touch);
  const dragging = new AbortController();
  const { signal } = dragging;
  let last: Place = touch;
  let over: Element | null = null;
  let isAccepted = false;

  const move = (place: Place) => {
    last = place;
    const [left, top] = [place.clientX - corner.x, place.clientY - corner.y];
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` });
    fire('drag', source, place);
    const next = document.elementFromPoint(place.clientX, place.clientY);
    if (next !== over) {
      if (next) fire('dragenter', next, place);
      if (over) fire('dragleave', over, place);
      over = next;
    }
    isAccepted = !!next && !fire('dragover', next, place);
    edges.move(place);
  };
  // Browsers do so for a mouse. What was under the finger may have been redrawn since it moved.
  const edges = new EdgeScroll<Place>(
    viewAround(() => document.elementFromPoint(last.clientX, last.clientY)),
    move,
  );
  const end = (isDropped: boolean) => {
    dragging.abort();
    edges.stop();
    element.remove();
    // What was there can have gone while the finger rested, and nobody would hear of the drop from it.
    if (over && !over.isConnected) over = document.elementFromPoint(last.clientX, last.clientY);
    if (over) fire(isDropped && isAccepted ? 'drop' : 'dragleave', over, last);
    fire('dragend', source, last);
  };
  const listen = (type: 'touchmove' | 'touchend' | 'touchcancel', handle: (place: Place) => void) => {
    const onTouch = (event: Event) => {
      if (!('changedTouches' in event && event.changedTouches instanceof TouchList)) return;
      const own = [...event.changedTouches].find(({ identifier }) => identifier === touch.identifier);
      if (!own) return;
      if (event.cancelable) event.preventDefault();
      handle(own);
    };
    // At the node itself: it goes on hearing of the finger when the drawing has taken it away.
    node.addEventListener(type, onTouch, { passive: false, signal });
  };

  // Users have to see what lies below.
  Object.assign(element.style, { position: 'fixed', pointerEvents: 'none', zIndex: '2147483647', opacity: '0.8' });
  document.body.append(element);
  move(touch);
  listen('touchmove', move);
  listen('touchend', () => end(true));
  listen('touchcancel', () => end(false));
  return () => {
    if (!signal.aborted) end(false);
  };
}
