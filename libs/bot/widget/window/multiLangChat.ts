import type { ChatLanguage, MultiLangChat } from '../../sdk/settings.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { createListItem, PopupMenu, setDisabled } from '../dom/popupMenu.ts';
import { findText, type Labels, setLabel } from './labels.ts';

/** Menu value for automatic detection by the server. */
const automaticLanguage = 'und';

type Language = NonNullable<MultiLangChat['supportedLangs']>[number];

export interface LanguageMenuParts {
  readonly util: DOMUtil;
  readonly labels: Labels;
  readonly onSelect: (language: ChatLanguage) => void;
  /** The element that contains the submenu for languages. */
  readonly widget: HTMLElement;
}

/** Lets the user select the language in which the assistant answers. */
export class MultiLangChatComponent {
  readonly #parts: LanguageMenuParts;
  readonly #languages: readonly Language[];
  #control: HTMLElement | undefined;
  #menu: PopupMenu | undefined;

  /** Expects at least two languages. */
  constructor(languages: readonly Language[], parts: LanguageMenuParts) {
    this.#languages = [{ lang: automaticLanguage }, ...languages];
    this.#parts = parts;
  }

  /** Creates a button for the header, and its menu. */
  createButton(): readonly HTMLElement[] {
    const { util } = this.#parts;
    const button = util.createIconButton({
      css: ['header-button', 'button-lang'],
      icon: util.getIcon('language'),
      iconCss: ['header-button-icon'],
      title: util.translations.languageSelectDropdown,
    });
    button.id = `${util.cssPrefix}-language-selection-button`;
    return [button, this.#createMenu(button)];
  }

  /** Creates an item for the header's menu. The item opens a submenu. */
  createMenuItem(): HTMLElement {
    const { util, widget } = this.#parts;
    const item = createListItem(util, {
      id: 'action-menu-option-lang',
      text: util.translations.languageSelectDropdown,
      value: 'lang',
      icon: util.getIcon('language'),
      cssClass: 'action-item',
      withSubMenu: true,
    });
    const arrow = util.createDiv(['arrow-icon']);
    arrow.append(util.createImageIcon({ icon: util.getIcon('expandArrow') }));
    item.append(arrow);
    widget.append(this.#createMenu(item));
    return item;
  }

  select(language: ChatLanguage): void {
    this.#menu?.select(language ?? automaticLanguage);
  }

  /** Disables the selection while there is no connection, because the server must receive it. */
  disableComponent(isDisabled: boolean): void {
    if (this.#control) setDisabled(this.#parts.util, this.#control, isDisabled);
  }

  #createMenu(control: HTMLElement): HTMLElement {
    const { util, labels } = this.#parts;
    labels.add(() => setLabel(control, util.translations.languageSelectDropdown));
    this.#control = control;
    this.#menu = new PopupMenu(util, {
      id: `${util.cssPrefix}-language-selection-menu`,
      css: ['language-selection-menu'],
      button: control,
      items: this.#languages.map((language) => this.#createItem(language)),
    });
    return this.#menu.element;
  }

  #createItem({ lang, label }: Language): HTMLElement {
    const { util, labels, onSelect } = this.#parts;
    const tag = lang.toLowerCase();
    const item = createListItem(util, {
      id: `language-selection-option-${tag}`,
      text: '',
      value: tag,
      cssClass: 'language-selection-option',
      onClick: () => onSelect(tag === automaticLanguage ? null : tag),
    });
    const key = tag === automaticLanguage ? 'language_detect' : `language_${tag}`;
    labels.add(() => setLabel(item, findText(util.translations, key) ?? label ?? tag));
    return item;
  }
}
