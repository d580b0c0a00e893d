import { copyAppearance, type DragImage } from './dragImage.ts';
import { EdgeScroll, viewAround } from './edgeScroll.ts';

type Place = Pick<Touch, 'clientX' | 'clientY' | 'screenX' | 'screenY'>;

/** Position and target of a finger when it touched the screen. */
export type FirstTouch = Place & Pick<Touch, 'target' | 'identifier'>;

/** Replaces `setDragImage`, because browsers show the image only for native drags. */
function interceptDragImage(dataTransfer: DataTransfer): () => DragImage | undefined {
  let picture: DragImage | undefined;
  dataTransfer.setDragImage = (image, x, y) => {
    const { width, height } = image.getBoundingClientRect();
    const element = copyAppearance(image);
    Object.assign(element.style, { boxSizing: 'border-box', width: `${width}px`, height: `${height}px`, margin: '0' });
    picture = { element, pointerOffset: { x, y } };
  };
  return () => picture;
}

/** Creates the default image, as browsers do if no listener sets one. */
function createDefaultImage(source: Element, { clientX, clientY }: Place): DragImage {
  const { left, top } = source.getBoundingClientRect();
  const element = copyAppearance(source);
  element.style.background = 'var(--surface)';
  element.style.boxShadow = 'var(--shadow-card)';
  return { element, pointerOffset: { x: clientX - left, y: clientY - top } };
}

/**
 * Starts a drag with a finger that has rested on an item. Browsers would do that only after a longer time, or never.
 * Fires the same events as a native drag. Returns a function that cancels the drag, or undefined if there is nothing to
 * drag. Without `createPicture`, shows the image that a listener sets in the event.
 */
export function dragByTouch(touch: FirstTouch, createPicture?: () => DragImage): (() => void) | undefined {
  const node = touch.target;
  const source = node instanceof Element ? node.closest('[draggable="true"]') : null;
  if (!source) return undefined;
  const dataTransfer = new DataTransfer();
  const getPicture = createPicture ?? interceptDragImage(dataTransfer);
  const fire = (type: string, target: Element, { clientX, clientY, screenX, screenY }: Place): boolean => {
    // Without `view`, the event's position in the page would ignore how far the page is scrolled.
    const view = window;
    const init = { dataTransfer, view, clientX, clientY, screenX, screenY, bubbles: true, cancelable: true };
    return target.dispatchEvent(new DragEvent(type, init));
  };
  if (!fire('dragstart', source, touch)) return undefined;

  const { element, pointerOffset } = getPicture() ?? createDefaultImage(source, touch);
  const dragging = new AbortController();
  const { signal } = dragging;
  let last: Place = touch;
  let hoveredElement: Element | null = null;
  let isAccepted = false;

  const move = (place: Place) => {
    last = place;
    const [left, top] = [place.clientX - pointerOffset.x, place.clientY - pointerOffset.y];
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` });
    fire('drag', source, place);
    const next = document.elementFromPoint(place.clientX, place.clientY);
    if (next !== hoveredElement) {
      if (next) fire('dragenter', next, place);
      if (hoveredElement) fire('dragleave', hoveredElement, place);
      hoveredElement = next;
    }
    isAccepted = !!next && !fire('dragover', next, place);
    edgeScroll.move(place);
  };
  // Scrolls near edges, as browsers do for a mouse. Looks up the element below the finger each time, because it may
  // have been redrawn.
  const edgeScroll = new EdgeScroll<Place>(
    viewAround(() => document.elementFromPoint(last.clientX, last.clientY)),
    move,
  );
  const end = (isDropped: boolean) => {
    dragging.abort();
    edgeScroll.stop();
    element.remove();
    // The element may have been removed while the finger rested. Listeners wouldn't receive its "drop" event.
    if (hoveredElement && !hoveredElement.isConnected)
      hoveredElement = document.elementFromPoint(last.clientX, last.clientY);
    if (hoveredElement) fire(isDropped && isAccepted ? 'drop' : 'dragleave', hoveredElement, last);
    fire('dragend', source, last);
  };
  const listen = (type: 'touchmove' | 'touchend' | 'touchcancel', handle: (place: Place) => void) => {
    const onTouch = (event: Event) => {
      if (!('changedTouches' in event && event.changedTouches instanceof TouchList)) return;
      const ownTouch = [...event.changedTouches].find(({ identifier }) => identifier === touch.identifier);
      if (!ownTouch) return;
      if (event.cancelable) event.preventDefault();
      handle(ownTouch);
    };
    // Listens on the node itself, because it continues to receive touch events even after it was removed from the page.
    node.addEventListener(type, onTouch, { passive: false, signal });
  };

  // Translucent, so that users can see the elements below.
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
