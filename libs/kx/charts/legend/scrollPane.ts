/*
 * Clips a content container to a fixed window and slides it up and down inside. Wheel, drag and
 * scrollIntoView each pass a wanted offset to #scrollTo, which clamps it, moves the content and
 * places the bar to match. The offset counts the pixels hidden above the window and is shared by
 * all three ways in. Listeners live until destroy aborts their common signal.
 */
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import './scrollPane.css';

/**
 * The gap separates the bar from the side edge and from the top and bottom. The minimum length
 * keeps the bar visible beside very long content.
 */
const BAR = { width: 3, gap: 2, minLength: 12 } as const;
/** From here on a press is a drag, and no tap. */
const DRAG_DISTANCE = 6;

/** A pane whose content moves up and down by the wheel, by a finger or by the keyboard, as far as it is higher than the pane. */
export class ScrollPane extends Container {
  readonly #size: { readonly width: number; readonly height: number };
  readonly #content: Container;
  readonly #contentHeight: number;
  readonly #bar: Rect;
  readonly #ended = new AbortController();
  #offset = 0;
  /**
   * Set from press to release. It holds where the press began, and whether the pointer has passed
   * the drag distance.
   */
  #drag: { readonly y: number; readonly offset: number; isMoving: boolean } | undefined;

  constructor(context: Context, content: Container, width: number, height: number, contentHeight: number) {
    super(context);
    this.#size = { width, height };
    this.#content = content;
    this.#contentHeight = contentHeight;
    const ground = new Rect(context, 0, 0, width, height);
    ground.setInvisibleFill();
    const isRightToLeft = context.getReadingDirection() === 'rtl';
    // The bar takes the share of the pane that the pane takes of the content. With height 100 and
    // content 200 that is 50, less two gaps of 2, so 46.
    const length = Math.max(BAR.minLength, (height * height) / contentHeight - 2 * BAR.gap);
    this.#bar = new Rect(context, isRightToLeft ? BAR.gap : width - BAR.width - BAR.gap, BAR.gap, BAR.width, length);
    this.#bar.setCornerRadius(BAR.width / 2, BAR.width / 2);
    this.#bar.setClassName('kx-legend-scrollbar');
    const clip = new ClipPath();
    clip.addRect(0, 0, width, height);
    const frame = new Container(context);
    // The clip sits on the fixed frame and not on the content, or else it would move along with
    // the scrolled content.
    frame.setClipPath(clip);
    frame.addChild(content);
    // Later children lie on top: the ground goes below the content, and the bar above it.
    for (const node of [ground, frame, this.#bar]) this.addChild(node);
    this.setClassName('kx-legend-scroll-pane');
    this.#listen();
  }

  scrollIntoView(node: Displayable): void {
    // Measured relative to the content, so the result doesn't depend on the current offset. A node
    // that is already fully visible causes no move.
    const { y, h } = node.getDimensions(this.#content);
    if (y < this.#offset) this.#scrollTo(y);
    else if (y + h > this.#offset + this.#size.height) this.#scrollTo(y + h - this.#size.height);
  }

  override destroy(): void {
    this.#ended.abort();
    super.destroy();
  }

  /** Whether the content has moved: at its ends the page may scroll instead. */
  #scrollTo(offset: number): boolean {
    const most = this.#contentHeight - this.#size.height;
    const next = Math.min(most, Math.max(0, offset));
    if (next === this.#offset) return false;
    this.#offset = next;
    this.#content.setTranslateY(-next);
    const room = this.#size.height - 2 * BAR.gap - this.#bar.getHeight();
    // With height 100, content 200 and a bar of 46, room is 50. Offset 50 of at most 100 puts the
    // bar at 2 + 25 = 27.
    this.#bar.setY(BAR.gap + (next / most) * room);
    return true;
  }

  #listen(): void {
    const element = this.getElem();
    const { signal } = this.#ended;
    const onWheel = (event: WheelEvent) => {
      if (this.#scrollTo(this.#offset + event.deltaY)) event.preventDefault();
    };
    const onMove = ({ clientY, pointerId }: PointerEvent) => {
      const drag = this.#drag;
      if (!drag) return;
      if (!drag.isMoving && Math.abs(clientY - drag.y) < DRAG_DISTANCE) return;
      // Captured only once the drag starts, so that a mere tap still reaches the element under the
      // pointer.
      if (!drag.isMoving) element.setPointerCapture(pointerId);
      drag.isMoving = true;
      // Counted from the start of the press, not from the last move: a press at 200 with offset
      // 30, moved to 180, gives 50.
      this.#scrollTo(drag.offset + drag.y - clientY);
    };
    const onEnd = () => {
      this.#drag = undefined;
    };
    // A passive listener could not call preventDefault, and the page would scroll along with the
    // pane.
    element.addEventListener('wheel', onWheel, { signal, passive: false });
    element.addEventListener(
      'pointerdown',
      ({ clientY }) => {
        this.#drag = { y: clientY, offset: this.#offset, isMoving: false };
      },
      { signal },
    );
    element.addEventListener('pointermove', onMove, { signal });
    element.addEventListener('pointerup', onEnd, { signal });
    element.addEventListener('pointercancel', onEnd, { signal });
  }
}
