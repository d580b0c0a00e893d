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
  if (isSingle && [...files].length > 1) return [error(translate('tooManyFiles'))];
  const types = findRejectedTypes(accept, files).map((type) => type ?? translate('unknownFileType'));
  const [fileType] = types;
  if (fileType === undefined) return [];
  if (types.length === 1) return [error(translate('singleFileTypeUploadError', { fileType }))];
  const fileTypes = types.join(Translations.getTranslatedString('kx-converter.plural-separator'));
  return [error(translate('multipleFileTypeUploadError', { fileTypes }))];
}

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

/** Copies a list of files, which would otherwise become empty after the event, or with its input. */
function copyFiles(files: Iterable<File>): FileList {
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  return transfer.files;
}

/**
 * Describes the files that are being dragged. Browsers don't provide their names yet, and some don't provide their
 * types.
 */
function describeHeldFiles({ dataTransfer }: DragEvent): readonly FileDescription[] {
  return [...(dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file').map(({ type }) => ({ type }));
}

/** Lets the user select files in a dialog of the device, or drop them here. */
export class FilePicker extends Component<FilePickerProps, State> {
  override state: State = {};
  readonly #root = createRef<HTMLElement>();
  readonly #container = createRef<HTMLDivElement>();
  #endFocusable: (() => void) | undefined;
  /** Resolves when the dragged files are dropped or leave the picker. */
  #held: Deferred<void> | undefined;

  override componentDidMount(): void {
    const { current: element } = this.#root;
    if (element) this.#endFocusable = makeFocusable({ element, applyHighlight: true });
  }

  override componentWillUnmount(): void {
    this.#endFocusable?.();
    this.#held?.resolve();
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
    const drop = !disabled && this.#takesDrops && this.#dropHandlers;
    const press = !disabled && this.#takesPresses && { onClick: this.#open, onKeyPress: this.#handleKey };
    const ownRole = ariaLabel ? 'group' : undefined;
    const names = {
      role: role ?? (hasTrigger ? ownRole : 'button'),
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
          {...names}
          tabIndex={hasTrigger || disabled ? undefined : 0}
          {...press}
          {...(hasTrigger && drop)}
        >
          {hasTrigger ? (
            trigger
          ) : (
            <div class={this.#dropZoneClass} {...drop}>
              {this.#renderTexts()}
            </div>
          )}
        </div>
      </Root>
    );
  }

  get #takesDrops(): boolean {
    const { selectOn, trigger } = this.props;
    return selectOn === 'auto' ? trigger === undefined : selectOn !== 'click';
  }

  get #takesPresses(): boolean {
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
    const isDropExpected = this.#takesDrops && Config.getDeviceRenderMode() !== 'phone';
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

  readonly #open = (originalEvent: Event): void => {
    const { accept, capture, selectionMode } = this.props;
    pickFiles((files) => void this.#select(files, originalEvent), { accept, capture, selectionMode });
  };

  readonly #handleKey = (event: KeyboardEvent): void => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    if (event.target instanceof Element && event.target.closest(pressedByKey)) return;
    event.preventDefault();
    this.#open(event);
  };

  readonly #hold = (event: TargetedDragEvent<HTMLElement>): void => {
    const files = describeHeldFiles(event);
    if (files.length === 0) return;
    // Otherwise the browser would open the dropped file instead of the page.
    event.preventDefault();
    event.stopPropagation();
    if (this.#held) return;
    const held = new Deferred<void>();
    this.#held = held;
    const faults = findFaults(files, this.#rules);
    this.setState({ validity: faults.length > 0 ? 'invalid' : 'valid' });
    if (faults.length > 0) this.#reject(faults, event, held.promise);
  };

  readonly #leave = (event: TargetedDragEvent<HTMLElement>): void => {
    const { relatedTarget } = event;
    if (!(relatedTarget instanceof Node && event.currentTarget.contains(relatedTarget))) this.#letGo();
  };

  readonly #drop = (event: TargetedDragEvent<HTMLElement>): void => {
    this.#letGo();
    const { files } = event.dataTransfer ?? {};
    if (!files?.length) return;
    event.preventDefault();
    event.stopPropagation();
    void this.#select(files, event);
  };

  readonly #dropHandlers = {
    onDragEnter: this.#hold,
    onDragOver: this.#hold,
    onDragLeave: this.#leave,
    onDragEnd: this.#leave,
    onDrop: this.#drop,
  };

  #letGo(): void {
    this.#held?.resolve();
    this.#held = undefined;
    this.setState({ validity: undefined });
  }

  async #select(chosen: Iterable<File>, originalEvent: Event | null): Promise<void> {
    const files = copyFiles(chosen);
    const faults = findFaults(files, this.#rules);
    if (faults.length > 0) {
      this.#reject(faults, originalEvent, null);
      return;
    }
    try {
      await this.props.onKxBeforeSelect?.({ files, originalEvent });
    } catch (messages) {
      this.#reject(messages, originalEvent, null);
      return;
    }
    this.props.onKxSelect?.({ files, originalEvent });
  }

  /** `messages` come from the picker, or from a listener that has refused the files. */
  #reject(messages: unknown, originalEvent: Event | null, until: Promise<void> | null): void {
    this.props.onKxInvalidSelect?.({ messages, originalEvent, until });
  }
}

defineComponent(kxFilePicker, FilePicker);
