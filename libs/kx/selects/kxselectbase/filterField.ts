import '../../inputs/text/inputText.ts';

export interface FilterFieldOptions {
  readonly idSuffix: string;
  /** Button that closes a list that fills the screen. Undefined for other lists. */
  readonly back?: { readonly label: string; readonly press: () => void } | undefined;
  /** Called when the user has changed or cleared the text. */
  readonly textChanged: (text: string) => void;
}

/** The search field of a list. */
export class FilterField {
  readonly element = document.createElement('kx-input-text');

  constructor({ idSuffix, back, textChanged }: FilterFieldOptions) {
    const { element } = this;
    element.id = `kx-searchselect-filter-${idSuffix}`;
    element.className = 'kx-searchselect-filter';
    element.dataset.kxInternal = '';
    element.dataset.kxContext = '';
    element.dataset.kxBindingProvider = 'none';
    Object.assign(element, {
      autocomplete: 'off',
      userAssistanceDensity: 'compact',
      clearIcon: 'conditional',
      labelEdge: back ? 'inside' : 'none',
    });
    if (back) element.append(makeBackButton(idSuffix, back));
    element.append(makeSearchIcon());
    element.addEventListener('rawValueChanged', (event) => {
      // Changes made by the select itself have no original event.
      if (event instanceof CustomEvent && event.detail.originalEvent) textChanged(this.text);
    });
  }

  get text(): string {
    return this.element.rawValue ?? '';
  }

  /** Shows a text without searching for it. */
  set text(text: string) {
    if (text === this.text) return;
    this.element.value = text;
    this.element.reset();
  }
}

function makeBackButton(idSuffix: string, { label, press }: NonNullable<FilterFieldOptions['back']>): HTMLElement {
  const button = document.createElement('button');
  const icon = document.createElement('span');
  button.id = `cancelButton_${idSuffix}`;
  button.type = 'button';
  button.slot = 'start';
  button.className = 'vkm-icon-button kx-searchselect-back-button';
  button.ariaLabel = label;
  icon.className = 'vkm-icon';
  icon.ariaHidden = 'true';
  icon.textContent = 'chevron_left';
  button.append(icon);
  button.addEventListener('click', press);
  return button;
}

/** Creates the search icon. As soon as there is text, the clear icon replaces it. */
function makeSearchIcon(): HTMLElement {
  const icon = document.createElement('span');
  icon.slot = 'end';
  icon.className = 'vkm-icon kx-searchselect-search-icon';
  icon.ariaHidden = 'true';
  icon.textContent = 'search';
  return icon;
}
