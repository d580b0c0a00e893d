/*
 * Builds the share button, its popup menu and a single file picker that all file items use.
 * Choosing a file item stores its rules and opens the picker, whose change event passes the file
 * and the size limit to `onUpload`. Items without file rules call `onShareLocation` instead. The
 * limit is only handed on here, not compared with the file's size.
 */
import type { DOMUtil } from '../dom/domUtil.ts';
import { createListItem, PopupMenu } from '../dom/popupMenu.ts';
import { createFooterButton } from './footerButton.ts';
import { findText, type Labels, setLabel } from './labels.ts';
import { type ShareItem, shareItems } from './shareItems.ts';

export interface ShareEvents {
  /** `maxSize` is in bytes. */
  readonly onUpload: (file: File, maxSize: number) => void;
  readonly onShareLocation: () => void;
  readonly onOpen: () => void;
}

/** Lets the user share files and their location. */
export class ShareMenu {
  readonly button: HTMLButtonElement;
  /** All elements that must be added to the page. */
  readonly elements: readonly HTMLElement[];
  readonly #util: DOMUtil;
  readonly #labels: Labels;
  readonly #events: ShareEvents;
  readonly #picker: HTMLInputElement;
  /**
   * Rules of the file item chosen last. The picker's change event doesn't tell which item opened
   * it, so they are kept here.
   */
  #currentFileRules: ShareItem['fileRules'];

  constructor(util: DOMUtil, labels: Labels, events: ShareEvents) {
    this.#util = util;
    this.#labels = labels;
    this.#events = events;
    this.#picker = this.#createPicker();
    this.button = createFooterButton(util, labels, { css: ['button-upload'], icon: 'shareMenu', text: 'upload' });
    this.button.id = `${util.cssPrefix}-share-button`;
    this.button.addEventListener('click', events.onOpen);
    const menu = new PopupMenu(util, {
      id: `${util.cssPrefix}-share-menu`,
      css: ['share-popup-list'],
      button: this.button,
      items: shareItems(util.settings.shareMenuItems).map((item) => this.#createItem(item)),
    });
    this.elements = [this.button, menu.element, this.#picker];
  }

  #createItem(item: ShareItem): HTMLElement {
    const util = this.#util;
    // Without a translation and a label from the host, the item shows its key, such as
    // `share_pdf`.
    const { id, key, label = key, icon, fileRules } = item;
    const element = createListItem(util, {
      id: `${util.cssPrefix}-${id}`,
      text: '',
      icon: typeof icon === 'string' ? util.getIcon(icon) : icon.custom,
      cssClass: 'share-popup-item',
      onClick: () => (fileRules ? this.#pick(fileRules) : this.#events.onShareLocation()),
    });
    // Looks up the translation whenever the callback runs, so that the text follows the chat's
    // language.
    this.#labels.add(() => setLabel(element, findText(util.translations, key) ?? label));
    return element;
  }

  #createPicker(): HTMLInputElement {
    const picker = this.#util.createElement('input', ['none']);
    picker.type = 'file';
    // The picker is opened through the menu items, so keyboard and screen reader users don't need
    // to reach it directly.
    picker.tabIndex = -1;
    picker.ariaHidden = 'true';
    picker.addEventListener('change', () => {
      const [file] = picker.files ?? [];
      if (file && this.#currentFileRules) this.#events.onUpload(file, this.#currentFileRules.maxSize);
      // Otherwise, picking the same file again wouldn't trigger a change event.
      picker.value = '';
    });
    return picker;
  }

  #pick(fileRules: NonNullable<ShareItem['fileRules']>): void {
    this.#currentFileRules = fileRules;
    // Must be set before the click, because the picker opens with the value it has then. It
    // replaces the file types of the item chosen before.
    this.#picker.accept = fileRules.accept;
    this.#picker.click();
  }
}
