/*
 * Shows a file picker and reports the files that the user chooses or drops. Clicks and keys go
 * through `pickFiles`, drops come from the drag event, and both end in `#select`. That method
 * checks the files, lets `onKxBeforeSelect` refuse them and then calls `onKxSelect`; refusals go
 * to `#reject`. While files are dragged over the picker, `#dragEnd` is set and the state's
 * `validity` controls the highlight. The same rules apply during the drag and after the drop, but
 * only the drop reveals the names.
 */
import { Component, createRef, type TargetedDragEvent } from 'preact';
import type { ElementOf } from '../../elements/element.ts';
import { Deferred } from '../../kernel/deferred.ts';
import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { type AcceptList, type FileDescription, findRejectedTypes } from './accept.ts';
import { type FilePickerMessage, type FilePickerProps, kxFilePicker } from './filePickerOptions.ts';
import { pickFiles } from './pickFiles.ts';
import './filePicker.css';

const translate = (key: string, parameters: object = {}): string =>
  Translations.getTranslatedString(`kx-kxFilePicker.${key}`, parameters);

const error = (summary: string): FilePickerMessage => ({ severity: 'error', summary });

/** Returns the reasons why files can't be selected. Empty if they can. */
function findFaults(
  files: Iterable<FileDescription>,
  { accept, isSingle }: { readonly accept: AcceptList; readonly isSingle: boolean },
): readonly FilePickerMessage[] {
  // Comes first, so two files in single mode give only this message, whatever their types are.
  if (isSingle && [...files].length > 1) return [error(translate('tooManyFiles'))];
  // Unknown types get a translated text here, so an undefined `fileType` below can only mean that
  // no file was refused.
  const types = findRejectedTypes(accept, files).map((type) => type ?? translate('unknownFileType'));
  const [fileType] = types;
  if (fileType === undefined) return [];
  if (types.length === 1) return [error(translate('singleFileTypeUploadError', { fileType }))];
  const fileTypes = types.join(Translations.getTranslatedString('kx-converter.plural-separator'));
  return [error(translate('multipleFileTypeUploadError', { fileTypes }))];
}

/**
 * Gives DOM calls such as `querySelector('kx-file-picker')` the right element type.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-file-picker': ElementOf<typeof kxFilePicker, FilePicker>;
  }
}

interface State {
  /** Whether the files that are being dragged over the picker can be dropped. */
  readonly validity?: 'valid' | 'invalid' | undefined;
}

/** Elements that the browser clicks when a key is pressed, which already opens the dialog. */
const pressedByKey = 'a[href], button, input';

/** Copies a list of files. The browser empties the original after the event, or when it removes the input. */
function copyFiles(files: Iterable<File>): FileList {
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  return transfer.files;
}

/**
 * Describes the files that are being dragged. Browsers don't provide their names yet, and some don't provide their
 * types.
 */
function describeDraggedFiles({ dataTransfer }: DragEvent): readonly FileDescription[] {
  // Dragged text and links have another kind and are left out. A drag without files thus gives an
  // empty list, which the picker ignores.
  return [...(dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file').map(({ type }) => ({ type }));
}

/** Lets the user select files in a dialog of the device, or drop them here. */
export class FilePicker extends Component<FilePickerProps, State> {
  override state: State = {};
  readonly #root = createRef<HTMLElement>();
  readonly #container = createRef<HTMLDivElement>();
  #endFocusHandling: (() => void) | undefined;
  /** Resolves when the dragged files are dropped or leave the picker. */
  #dragEnd: Deferred<void> | undefined;

  override componentDidMount(): void {
    const { current: element } = this.#root;
    if (element) this.#endFocusHandling = makeFocusable({ element, applyHighlight: true });
  }

  override componentWillUnmount(): void {
    this.#endFocusHandling?.();
    // Listeners may still be waiting for the `until` promise of a refused drag, which nothing else
    // would resolve after this.
    this.#dragEnd?.resolve();
  }

  focus(): void {
    const { current: container } = this.#container;
    if (container) FocusUtils.focusFirstTabStop(container);
  }

  blur(): void {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && this.#container.current?.contains(activeElement)) activeElement.blur();
  }

  /** For tests: has the same effect as selecting these files. */
  async _doSelectHelper(files: Iterable<File>): Promise<void> {
    await this.#select(files, null);
  }

  override render() {
    const { trigger, disabled, role, 'aria-label': ariaLabel } = this.props;
    const hasTrigger = trigger !== undefined;
    // Spreading `false` adds no attributes, so a disabled picker has neither drop nor click
    // handlers.
    const dropHandlers = !disabled && this.#acceptsDrops && this.#dropHandlers;
    const clickHandlers = !disabled &&
      this.#acceptsClicks && { onClick: this.#openDialog, onKeyPress: this.#handleKey };
    // A custom trigger is a control of its own, so the container around it is at most a labelled
    // group. Without a trigger the container itself is the button and takes the focus.
    const defaultRole = ariaLabel ? 'group' : undefined;
    const ariaAttributes = {
      role: role ?? (hasTrigger ? defaultRole : 'button'),
      'aria-label': ariaLabel,
      'aria-disabled': disabled && !hasTrigger ? 'true' : undefined,
    } as const;
    return (
      <Root
        ref={this.#root}
        class={`kx-filepicker${hasTrigger ? '' : ' kx-filepicker-no-trigger'}${disabled ? ' kx-disabled' : ''}`}
      >
        <div
          ref={this.#container}
          class="kx-filepicker-container"
          {...ariaAttributes}
          tabIndex={hasTrigger || disabled ? undefined : 0}
          {...clickHandlers}
          {...(hasTrigger && dropHandlers)}
        >
          {hasTrigger ? (
            trigger
          ) : (
            <div class={this.#dropZoneClass} {...dropHandlers}>
              {this.#renderTexts()}
            </div>
          )}
        </div>
      </Root>
    );
  }

  get #acceptsDrops(): boolean {
    const { selectOn, trigger } = this.props;
    // With 'auto', a picker with its own trigger accepts clicks only, and one without accepts
    // drops too.
    return selectOn === 'auto' ? trigger === undefined : selectOn !== 'click';
  }

  get #acceptsClicks(): boolean {
    return this.props.selectOn !== 'drop';
  }

  get #dropZoneClass(): string {
    const { validity } = this.state;
    return `kx-filepicker-dropzone${validity ? ` kx-${validity}-drop` : ''}`;
  }

  get #rules() {
    return { accept: this.props.accept, isSingle: this.props.selectionMode === 'single' };
  }

  #renderTexts() {
    const { primaryText, secondaryText } = this.props;
    const { isSingle } = this.#rules;
    const textOf = (text: typeof primaryText) => (typeof text === 'function' ? text() : text);
    // Users don't drop files on phones.
    const isDropExpected = this.#acceptsDrops && Config.getDeviceRenderMode() !== 'phone';
    // Because of `??`, an empty `secondaryText` removes this line, while an undefined one gives
    // the default text.
    const secondary = textOf(secondaryText) ?? (isDropExpected && translate(isSingle ? 'dropFile' : 'dropFiles'));
    return (
      <>
        <span class="vkm-icon" aria-hidden="true">
          attach_file
        </span>
        <span class="kx-filepicker-text">
          {textOf(primaryText) ?? translate(isSingle ? 'chooseFile' : 'chooseFiles')}
        </span>
        {secondary && <span class="kx-filepicker-secondary-text">{secondary}</span>}
      </>
    );
  }

  readonly #openDialog = (originalEvent: Event): void => {
    const { accept, capture, selectionMode } = this.props;
    // Nothing may be awaited before this call, since browsers open a file dialog only in response
    // to a recent user action.
    pickFiles((files) => void this.#select(files, originalEvent), { accept, capture, selectionMode });
  };

  readonly #handleKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Enter on a trigger button also causes a click, which bubbles to `#openDialog`. Handling the
    // key as well would open two dialogs.
    if (event.target instanceof Element && event.target.closest(pressedByKey)) return;
    // Keeps the space bar from scrolling the page.
    event.preventDefault();
    this.#openDialog(event);
  };

  readonly #handleDragOver = (event: TargetedDragEvent<HTMLElement>): void => {
    const files = describeDraggedFiles(event);
    if (files.length === 0) return;
    // Otherwise the browser would open the dropped file instead of the page.
    event.preventDefault();
    event.stopPropagation();
    // The browser repeats `dragover` during the whole drag. It must be cancelled each time to
    // allow a drop, but the files are checked and refused only once.
    if (this.#dragEnd) return;
    const dragEnd = new Deferred<void>();
    this.#dragEnd = dragEnd;
    // The names are still missing, so an entry such as '.pdf' accepts all files here. `#select`
    // checks them again after the drop.
    const faults = findFaults(files, this.#rules);
    this.setState({ validity: faults.length > 0 ? 'invalid' : 'valid' });
    if (faults.length > 0) this.#reject(faults, event, dragEnd.promise);
  };

  readonly #handleDragLeave = (event: TargetedDragEvent<HTMLElement>): void => {
    const { relatedTarget } = event;
    // Moving between elements inside the picker also fires `dragleave`, with a related target that
    // it contains. That doesn't end the drag; a missing target does.
    if (!(relatedTarget instanceof Node && event.currentTarget.contains(relatedTarget))) this.#endDrag();
  };

  readonly #handleDrop = (event: TargetedDragEvent<HTMLElement>): void => {
    // Comes before the check for files, so that the highlight and the `until` promise end with
    // each drop.
    this.#endDrag();
    const { files } = event.dataTransfer ?? {};
    if (!files?.length) return;
    event.preventDefault();
    event.stopPropagation();
    void this.#select(files, event);
  };

  /**
   * Must follow the handlers above, because class fields are initialized in order and these would
   * otherwise be undefined.
   */
  readonly #dropHandlers = {
    onDragEnter: this.#handleDragOver,
    onDragOver: this.#handleDragOver,
    onDragLeave: this.#handleDragLeave,
    onDragEnd: this.#handleDragLeave,
    onDrop: this.#handleDrop,
  };

  #endDrag(): void {
    this.#dragEnd?.resolve();
    // Lets the next drag be checked anew.
    this.#dragEnd = undefined;
    this.setState({ validity: undefined });
  }

  async #select(chosen: Iterable<File>, originalEvent: Event | null): Promise<void> {
    // Must stay before the first `await`, while the original list still has its files.
    const files = copyFiles(chosen);
    const faults = findFaults(files, this.#rules);
    if (faults.length > 0) {
      this.#reject(faults, originalEvent, null);
      return;
    }
    try {
      // Without a listener this awaits undefined and goes on. If the listener throws or its
      // promise is rejected, the reason is passed on as the messages.
      await this.props.onKxBeforeSelect?.({ files, originalEvent });
    } catch (messages) {
      this.#reject(messages, originalEvent, null);
      return;
    }
    // Stays outside the `try` block, so that an error in this listener isn't reported as a refusal
    // of the files.
    this.props.onKxSelect?.({ files, originalEvent });
  }

  /**
   * `messages` come from the picker, or from a listener that has refused the files. `until` resolves when the user no
   * longer drags them over the picker. It's null for files that were already chosen or dropped.
   */
  #reject(messages: unknown, originalEvent: Event | null, until: Promise<void> | null): void {
    this.props.onKxInvalidSelect?.({ messages, originalEvent, until });
  }
}

defineComponent(kxFilePicker, FilePicker);
