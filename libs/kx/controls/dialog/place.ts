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
  /** Changed when the user has moved or resized the dialog. */
  position: KestrixPosition;
  fireEvent(type: string, event: Event, detail: object): void;
}

/** Minimum window height for a sheet, in pixels. In lower windows, the dialog fills the screen. */
const minimumHeightForSheet = 480;

/**
 * Height of the visible part of the window. The style sheet can't determine it while the on-screen keyboard is open.
 */
export const visibleHeightProperty = '--kx-dialog-room';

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

/**
 * Manages the position of a dialog: in the window, where the user has moved it, or as a sheet at the bottom on phones.
 */
export class DialogPlace {
  #isSheet = false;
  #isFullScreen = false;
  /** True while the user drags or resizes the dialog. Updates must not move it then. */
  #isDragging = false;
  #dragging = new AbortController();
  #resizing = new AbortController();

  constructor(private readonly owner: DialogPlaceOwner) {}

  /** Determines how the dialog is displayed until it closes. */
  begin(): void {
    const { element, position: requested } = this.owner;
    this.#isDragging = false;
    this.#isSheet =
      Config.getDeviceRenderMode() === 'phone' && compareValues(requested, coerceToKestrix(defaultPosition));
    // Determined only when the dialog opens, because the on-screen keyboard also reduces the height of the window.
    this.#isFullScreen = this.#isSheet && window.innerHeight < minimumHeightForSheet;
    element.classList.toggle('kx-dialog-sheet', this.#isSheet);
    element.classList.toggle('kx-dialog-full', this.#isFullScreen);
    this.updateDragging();
  }

  get isSheet(): boolean {
    return this.#isSheet;
  }

  get isFullScreen(): boolean {
    return this.#isFullScreen;
  }

  update(): void {
    if (this.#isDragging) return;
    const { element } = this.owner;
    const visibleHeight = `${measureWindow().height}px`;
    const hasHeightChanged = element.style.getPropertyValue(visibleHeightProperty) !== visibleHeight;
    element.style.setProperty(visibleHeightProperty, visibleHeight);
    const newPosition = this.#isSheet ? sheetPosition : this.owner.position;
    position(element, coerceToEngineForm(normalizeHorizontalAlignment(newPosition, getReadingDirection() === 'rtl')));
    const { activeElement } = document;
    // If the on-screen keyboard has opened for a field, the dialog's footer must not cover the field.
    if (hasHeightChanged && activeElement !== element && element.contains(activeElement)) {
      activeElement?.scrollIntoView({ block: 'nearest' });
    }
  }

  updateDragging(): void {
    this.#dragging.abort();
    this.#dragging = new AbortController();
    const { element, titleBar, isDraggable } = this.owner;
    if (this.#isSheet || !isDraggable) return;
    dragByTitleBar(
      element,
      titleBar,
      (step, event, places) => {
        if (step === 'dragStart') this.#isDragging = true;
        if (step === 'dragStop') this.#storePosition();
        this.#refreshPopupsInside();
        this.owner.fireEvent(step, event, places);
      },
      this.#dragging.signal,
    );
  }

  /** Adds resize handles to an open dialog, and removes them from a closing one. */
  updateResizing(isOpen: boolean): void {
    this.#resizing.abort();
    this.#resizing = new AbortController();
    const { element, isResizable } = this.owner;
    const { signal } = this.#resizing;
    if (!isOpen || !isResizable || this.#isSheet) return;
    const start = (event: Event, detail: ResizeDetail) => {
      this.#isDragging = true;
      element.classList.add('kx-dialog-resizing');
      this.owner.fireEvent('resizeStart', event, detail);
    };
    const resize = (event: Event, detail: ResizeDetail) => {
      this.#refreshPopupsInside();
      this.owner.fireEvent('resize', event, detail);
    };
    const stop = (event: Event, detail: ResizeDetail) => {
      element.classList.remove('kx-dialog-resizing');
      this.#storePosition();
      this.owner.fireEvent('resizeStop', event, detail);
    };
    makeResizable(element, { getLimits: () => getLimits(element), start, resize, stop }, signal);
    signal.addEventListener('abort', () => element.classList.remove('kx-dialog-resizing'));
  }

  end(): void {
    this.#dragging.abort();
    this.#resizing.abort();
  }

  /** Stores the position at which the user released the dialog. */
  #storePosition(): void {
    this.#isDragging = false;
    const { left, top } = this.owner.element.getBoundingClientRect();
    const offset = { x: Math.max(0, left), y: Math.max(0, top) };
    this.owner.position = { my: topLeft, at: topLeft, offset, of: 'window', collision: 'fit' };
  }

  #refreshPopupsInside(): void {
    PopupService.getInstance().triggerOnDescendents(this.owner.element, 'refresh');
  }
}
