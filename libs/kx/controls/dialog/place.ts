import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { coerceToEngineForm, coerceToKestrix } from '../../popup/position/coerce.ts';
import { measureWindow } from '../../popup/position/measure.ts';
import { position } from '../../popup/position/position.ts';
import { normalizeHorizontalAlignment } from '../../popup/position/readingDirection.ts';
import type { KestrixPosition } from '../../popup/position/types.ts';
import { PopupService } from '../../popup/service.ts';
import { makeResizable, type ResizeDetail } from '../drag/resizable.ts';
import type { SizeLimits } from '../drag/resizeBox.ts';
import { defaultPosition } from './dialogOptions.ts';
import { dragByTitleBar } from './titleBar.ts';

export interface DialogPlaceOwner {
  readonly element: HTMLElement;
  readonly titleBar: HTMLElement;
  readonly isDraggable: boolean;
  readonly isResizable: boolean;
  /** Written when the user has moved the dialog. */
  position: KestrixPosition;
  tell(type: string, event: Event, detail: object): void;
}

/** Lower than this, in pixels, a window has no room to show the page beside a sheet. */
const lowWindow = 480;

/** How high the part of the window is that can be seen, which the style sheet can't know while there is a keyboard. */
export const roomProperty = '--kx-dialog-room';

const bottom = { horizontal: 'center', vertical: 'bottom' } as const;
const sheetPosition: KestrixPosition = {
  my: bottom,
  at: bottom,
  offset: { x: 0, y: 0 },
  of: 'window',
  collision: 'fit',
};

const topLeft = { horizontal: 'left', vertical: 'top' } as const;

function getLimits(dialog: HTMLElement): SizeLimits {
  const { minWidth, minHeight, maxWidth, maxHeight } = getComputedStyle(dialog);
  const min = (length: string) => Math.max(10, getCSSLengthAsFloat(length));
  const max = (length: string) => getCSSLengthAsFloat(length) || Number.POSITIVE_INFINITY;
  return { minWidth: min(minWidth), minHeight: min(minHeight), maxWidth: max(maxWidth), maxHeight: max(maxHeight) };
}

/** Where a dialog stands: in the window, where the user put it, or on a phone as a sheet at the bottom. */
export class DialogPlace {
  #isSheet = false;
  #isFullScreen = false;
  /** The user holds the dialog, which for so long stands where they have it. */
  #isHeld = false;
  #dragging = new AbortController();
  #resizing = new AbortController();

  constructor(private readonly owner: DialogPlaceOwner) {}

  /** Decides how the dialog is displayed this time. */
  begin(): void {
    const { element, position: wanted } = this.owner;
    this.#isHeld = false;
    this.#isSheet = Config.getDeviceRenderMode() === 'phone' && compareValues(wanted, coerceToKestrix(defaultPosition));
    // Decided once: the keyboard on the screen, too, makes the window lower.
    this.#isFullScreen = this.#isSheet && window.innerHeight < lowWindow;
    element.classList.toggle('kx-dialog-sheet', this.#isSheet);
    element.classList.toggle('kx-dialog-full', this.#isFullScreen);
    this.followDragAffordance();
  }

  get isSheet(): boolean {
    return this.#isSheet;
  }

  get isFullScreen(): boolean {
    return this.#isFullScreen;
  }

  update(): void {
    if (this.#isHeld) return;
    const { element } = this.owner;
    const room = `${measureWindow().height}px`;
    const hasOtherRoom = element.style.getPropertyValue(roomProperty) !== room;
    element.style.setProperty(roomProperty, room);
    const wanted = this.#isSheet ? sheetPosition : this.owner.position;
    position(element, coerceToEngineForm(normalizeHorizontalAlignment(wanted, getReadingDirection() === 'rtl')));
    const { activeElement } = document;
    // The keyboard has come up for a field, which must not disappear below the footer.
    if (hasOtherRoom && activeElement !== element && element.contains(activeElement)) {
      activeElement?.scrollIntoView({ block: 'nearest' });
    }
  }

  followDragAffordance(): void {
    this.#dragging.abort();
    this.#dragging = new AbortController();
    const { element, titleBar, isDraggable } = this.owner;
    if (this.#isSheet || !isDraggable) return;
    dragByTitleBar(
      element,
      titleBar,
      (step, event, places) => {
        if (step === 'dragStart') this.#isHeld = true;
        if (step === 'dragStop') this.#release();
        this.#refreshPopupsInside();
        this.owner.tell(step, event, places);
      },
      this.#dragging.signal,
    );
  }

  /** Only an open dialog has edges to pull. */
  followResizeBehavior(isOpen: boolean): void {
    this.#resizing.abort();
    this.#resizing = new AbortController();
    const { element, isResizable } = this.owner;
    const { signal } = this.#resizing;
    if (!isOpen || !isResizable || this.#isSheet) return;
    const start = (event: Event, detail: ResizeDetail) => {
      this.#isHeld = true;
      element.classList.add('kx-dialog-resizing');
      this.owner.tell('resizeStart', event, detail);
    };
    const resize = (event: Event, detail: ResizeDetail) => {
      this.#refreshPopupsInside();
      this.owner.tell('resize', event, detail);
    };
    const stop = (event: Event, detail: ResizeDetail) => {
      element.classList.remove('kx-dialog-resizing');
      this.#release();
      this.owner.tell('resizeStop', event, detail);
    };
    makeResizable(element, { getLimits: () => getLimits(element), start, resize, stop }, signal);
    signal.addEventListener('abort', () => element.classList.remove('kx-dialog-resizing'));
  }

  end(): void {
    this.#dragging.abort();
    this.#resizing.abort();
  }

  /** The dialog stays where the user let go of it, as far as the window lets it. */
  #release(): void {
    this.#isHeld = false;
    const { left, top } = this.owner.element.getBoundingClientRect();
    const offset = { x: Math.max(0, left), y: Math.max(0, top) };
    this.owner.position = { my: topLeft, at: topLeft, offset, of: 'window', collision: 'fit' };
  }

  #refreshPopupsInside(): void {
    PopupService.getInstance().triggerOnDescendents(this.owner.element, 'refresh');
  }
}
