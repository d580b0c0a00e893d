import { _byUpdatedTemplate, _describedByUpdated } from '../../controls/label/labelledByUtils.ts';
import { Context } from '../../kernel/busy/context.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { _getKxLabelAriaLabelledBy, getLabels, getLabelText } from './labels.ts';
import { showLoading } from './loadingSign.ts';
import type { EditableValueOptions } from './options.ts';
import { PlainLabel } from './plainLabel.ts';
import { ReadonlyText } from './readonlyText.ts';
import { usesDensityOfTheme, usesReadonlyElementOfTheme } from './theme.ts';

type Ids = string | null;

const helpIconSubId = 'kx-label-help-icon';

/** The parts of a form control, and what ties it to its label and to screen reader users. */
export abstract class LabelledControl<
  Options extends EditableValueOptions = EditableValueOptions,
> extends BaseComponent<Options> {
  #readonlyText: ReadonlyText | undefined;
  /** The label hint, where the control is named by it. */
  #ownName: string | undefined;
  #hasPlaceholderOfPage = false;
  #isFocusPending = false;
  #plainLabel: PlainLabel | undefined;

  abstract _GetDefaultStyleClass(): string;

  override widget(): HTMLElement {
    return this._getRootElement();
  }

  /** Also for animations, which tell of themselves in the name of the control. */
  override _trigger(type: string, event?: Event | null, data?: object): boolean {
    return super._trigger(type, event, data);
  }

  override refresh(): void {
    super.refresh();
    this.#plainLabel?.refresh();
  }

  override destroy(): void {
    super.destroy();
    this.#plainLabel?.remove();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (locator?.subId === helpIconSubId) return this.#plainLabel?.getHelpIcon() ?? null;
    return super.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    if (this.#plainLabel?.getHelpIcon()?.contains(node)) return { subId: helpIconSubId };
    return super.getSubIdByNode(node);
  }

  _GetContentElement(): HTMLElement {
    return this.element;
  }

  _GetFormControlContainer(): HTMLElement | null {
    const name = this._IsTextFieldComponent() ? 'kx-text-field-container' : 'kx-form-control-container';
    return this.host?.element.querySelector<HTMLElement>(`.${name}`) ?? null;
  }

  _GetContentWrapper(): HTMLElement | null {
    return null;
  }

  protected _GetMessagingLauncherElement(): HTMLElement {
    return this._GetContentElement();
  }

  _GetMessagingPositionElement(): HTMLElement {
    return this._GetFormControlContainer() ?? this._GetMessagingLauncherElement();
  }

  _IsTextFieldComponent(): boolean {
    return false;
  }

  protected _IsRequired(): boolean {
    return this.readOption('required') === true;
  }

  protected _IsEditable(): boolean {
    return this.readOption('disabled') !== true && this.readOption('readOnly') !== true;
  }

  _AriaRequiredUnsupported(): boolean {
    return false;
  }

  _ShowHelpHints(): 'focus' | 'always' {
    return this._IsTextFieldComponent() ? 'focus' : 'always';
  }

  _ShowHelpHintsLocation(): 'inline' {
    return 'inline';
  }

  _getResolvedUserAssistance(): string {
    return usesDensityOfTheme() ? this.readText('userAssistanceDensity') : 'displayOptions';
  }

  _IsUserAssistanceInline(): boolean {
    return !['compact', 'displayOptions'].includes(this._getResolvedUserAssistance());
  }

  _ResolveLabelEdgeStrategyType(): string {
    const edge = this.readText('labelEdge');
    return this.host && edge === 'inside' && !this._IsTextFieldComponent() ? 'insideformcontrol' : edge;
  }

  /** An option that is a text, or none. */
  protected readText(name: string): string {
    const value = this.readOption(name);
    return typeof value === 'string' ? value : '';
  }

  /** Makes callers wait that ask whether the page is ready. */
  protected _AddBusyState(what: string): () => void {
    return this.#addBusyState((id) => `The page is waiting for ${what} ${id && `for "${id}" `}to finish.`);
  }

  /** The label of a plain widget. */
  protected _GetLabelElement(): HTMLElement | null {
    return this.#plainLabel?.element ?? null;
  }

  /** Makes the label that the page wrote for a plain widget one of the framework's. */
  protected _setUpPlainLabel(): void {
    this.#plainLabel = PlainLabel.find(this.element, this._GetDefaultStyleClass());
    this._refreshPlainLabel();
  }

  protected _refreshPlainLabel(): void {
    this.#plainLabel?.showHelp(this.option('help') ?? {});
  }

  /** What the labels say; the validators name the field by it. */
  protected _GetLabelText(): string | null {
    const text = this._GetLabelElement()?.textContent?.trim() || getLabelText(this.readText('labelledBy'));
    return text || this.readText('labelHint') || null;
  }

  /** The element that "aria-label" names: the root, or the one inside to which the attribute moves. */
  protected _GetAriaLabelElement(): HTMLElement {
    return this.element;
  }

  /** Lets the label hint name the control where nothing else does. */
  protected _setAriaLabelFromLabelHint(): void {
    if (!this.host) return;
    const element = this._GetAriaLabelElement();
    const name = element.getAttribute('aria-label');
    const isOurs = name !== null && name === this.#ownName;
    if (this.#isNamedByHint() && (name === null || isOurs)) {
      this.#ownName = this.readText('labelHint');
      element.setAttribute('aria-label', this.#ownName);
    } else if (isOurs) {
      this.#ownName = undefined;
      element.removeAttribute('aria-label');
    }
    this.#nameReadonlyText();
  }

  /** Marks the labels as those of this control. */
  protected _updateLabels(before: Ids, after: Ids): void {
    if (!this.host) return;
    const name = `${this._GetDefaultStyleClass()}-label`;
    const remove = (id: string) => document.getElementById(id)?.classList.remove(name, 'kx-read-only');
    _byUpdatedTemplate(before, after, remove, (id) => document.getElementById(id)?.classList.add(name));
    this._MarkLabelsReadonly();
    this.#nameReadonlyText();
  }

  protected _MarkLabelsReadonly(): void {
    if (!this.host || this.host.element.hasAttribute('data-kx-internal')) return;
    const isReadonly = this.readOption('readOnly') === true;
    for (const label of getLabels(this.readText('labelledBy'))) label.classList.toggle('kx-read-only', isReadonly);
  }

  protected _updateDescriptions(before: Ids, after: Ids): void {
    _describedByUpdated.call(this, before, after);
    this.#nameReadonlyText();
  }

  /** Shows that a value has to be there. */
  protected _refreshRequired(isRequired: boolean): void {
    this.widget().classList.toggle('kx-required', isRequired);
    this.#plainLabel?.showRequired(isRequired);
    if (this._AriaRequiredUnsupported()) {
      this.#plainLabel?.describeRequired(isRequired);
      return;
    }
    const element = this._GetContentElement();
    if (isRequired) element.setAttribute('aria-required', 'true');
    else element.removeAttribute('aria-required');
  }

  _HasPlaceholderSet(): boolean {
    return this.readText('placeholder') !== '';
  }

  _SetPlaceholder(text: string | null): void {
    const element = this._GetContentElement();
    if (text === null) element.removeAttribute('placeholder');
    else element.setAttribute('placeholder', text);
  }

  protected _SetPlaceholderOption(text: string): void {
    this.writeOption('placeholder', text, { _context: { internalSet: true, skipEvent: true } });
  }

  /** Takes away a hint that stood there, but no text of the page. */
  protected _ClearPlaceholder(): void {
    if (this.#hasPlaceholderOfPage) return;
    this._SetPlaceholderOption('');
    this._SetPlaceholder('');
  }

  _KeepPlaceholder(): void {
    this.#hasPlaceholderOfPage = true;
  }

  /** Shows the new placeholder, and says whether it is one of the page that leaves no room for a hint. */
  protected _FollowPlaceholder({ _context }: OptionFlags): boolean {
    this._SetPlaceholder(this.readText('placeholder') || null);
    if (this._getResolvedUserAssistance() !== 'displayOptions') return false;
    this.#hasPlaceholderOfPage = !_context?.internalMessagingSet;
    return this.#hasPlaceholderOfPage;
  }

  override GetFocusElement(): HTMLElement {
    return this._GetReadonlyFocusElement() ?? this._GetContentElement();
  }

  protected _GetReadonlyFocusElement(): HTMLElement | null {
    return this.readOption('readOnly') === true ? this._getReadonlyDiv() : null;
  }

  protected _UseReadonlyDiv(): boolean {
    return this.host !== undefined && usesReadonlyElementOfTheme();
  }

  protected _getReadonlyDiv(): HTMLElement | null {
    return this.#readonlyText?.element ?? null;
  }

  /** Makes what shows the text of an input while nobody may change it, if the theme wants that. */
  protected _createReadonlyDiv(input: HTMLElement): HTMLElement | null {
    if (!this._UseReadonlyDiv()) return null;
    this.#readonlyText = new ReadonlyText(input);
    this.#nameReadonlyText();
    return this.#readonlyText.element;
  }

  protected _createOrUpdateReadonlyDiv(input: HTMLElement, text: string): void {
    const isReadonly = this.readOption('readOnly') === true;
    if (isReadonly && !this.#readonlyText) this._createReadonlyDiv(input);
    this.#readonlyText?.show(isReadonly, text);
  }

  protected _HasFocus(): boolean {
    return this._getRootElement().contains(document.activeElement);
  }

  /** Moves the focus to the element that replaced the focused one. */
  protected _RestoreFocus(): void {
    if (this.#isFocusPending) return;
    this.#isFocusPending = true;
    const release = this.#addBusyState(
      (id) => `Waiting for focus on the component ${id && `id="${id}" `}to be restored.`,
    );
    setTimeout(() => {
      this.#isFocusPending = false;
      // Something else may have taken it meanwhile, such as a dialog.
      if (this._HasFocus() || document.activeElement === document.body) this.GetFocusElement().focus();
      release();
    });
  }

  /** Shows that the control waits for its converter. Returns a function that ends it. */
  protected _ShowLoading(): () => void {
    return showLoading(this._getRootElement(), this.GetFocusElement());
  }

  #isNamedByHint(): boolean {
    return (
      !this.readText('labelledBy') &&
      this.readText('labelHint') !== '' &&
      this.readText('labelEdge') === 'none' &&
      !this._getRootElement().hasAttribute('aria-labelledby')
    );
  }

  #nameReadonlyText(): void {
    this.#readonlyText?.name(_getKxLabelAriaLabelledBy(this.readText('labelledBy')) ?? '');
  }

  #addBusyState(describe: (id: string) => string): () => void {
    const root = this._getRootElement();
    return Context.getContext(root)
      .getBusyContext()
      .addBusyState({ description: () => describe(root.id) });
  }
}
