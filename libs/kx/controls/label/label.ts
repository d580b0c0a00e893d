/*
 * Builds the label of a form field around a native `label` element, adds an optional required mark
 * and help icon, and writes the ID references that tie them to the field. Creation first builds
 * the elements and settles the IDs, and `_AfterCreate` then looks for the field through attributes
 * on the root or through the options. The field is kept in `#target`, and later changes of the
 * mark or the help rewrite its description. Work that may depend on the rest of the page waits for
 * a microtask, with a busy state until it is done.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { boolean, object, record, string } from '../../elements/property.ts';
import { Context } from '../../kernel/busy/context.ts';
import { Logger } from '../../kernel/logger.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../widget/bridge/defineWidget.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { HelpIcon } from './helpIcon.ts';
import { CUSTOM_LABEL_ELEMENT_ID, setIdAttribute } from './labelledByUtils.ts';
import './label.css';

/** Attribute with the ID of a control's inner input, which a native label can refer to. */
const inputIdAttribute = 'data-kx-input-id';

/**
 * `_AfterCreate` destructures this list, so the input ID has to come before the set ID.
 */
const watchedAttributes = [inputIdAttribute, setIdAttribute];

/**
 * The option types and the defaults of `Label` are both derived from this definition.
 */
export const kxLabel = element(
  'kx-label',
  {
    /** ID of the control to label. */
    for: string,
    showRequired: boolean.or(false),
    /** `source` is the URL of a page with more information. */
    help: record({ definition: string, source: string }),
    /** ID of the native label. */
    labelId: string,
    translations: object(),
  },
  {
    methods: ['refresh', 'getNodeBySubId', 'getSubIdByNode'],
    extension: { _INNER_ELEM: 'label', _WATCHED_ATTRS: watchedAttributes },
  },
);

export type LabelOptions = OptionsOf<typeof kxLabel>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-label': ElementOf<typeof kxLabel, Label>;
  }
}

/**
 * Names of custom elements must contain a hyphen, and those of HTML elements don't:
 * `kx-input-text` is custom, `input` is not.
 */
const isCustom = (element: Element) => element.localName.includes('-');

/** Names a form control, marks it as required and offers help, both visually and for screen readers. */
export class Label extends BaseComponent<LabelOptions> {
  static override readonly widgetName = 'kxLabel';
  static override readonly defaults = kxLabel.defaults;

  readonly #group = document.createElement('div');
  /**
   * Outermost element of the label: the `kx-label` if there is one, otherwise a `div` that
   * `_ComponentCreate` adds. Before that, it is the native label.
   */
  #root = this.element;
  #helpIcon: HelpIcon | undefined;
  #requiredMark: HTMLElement | undefined;
  /** The control that the label's help and required mark describe. */
  #target: Element | null = null;

  override widget(): HTMLElement {
    return this.#root;
  }

  override refresh(): void {
    super.refresh();
    this.#refreshRequired();
    this.#refreshHelp();
  }

  /**
   * Removing the icon also ends its listeners and its popup. The native label then takes the place
   * of the root, which drops the group as well.
   */
  override destroy(): void {
    this.#helpIcon?.remove();
    this.#requiredMark?.remove();
    super.destroy();
    this.#root.replaceWith(this.element);
  }

  /**
   * A new input ID only changes the `for` of the native label. A new set ID moves the description:
   * the old set loses its references at once, and the new one gets them in a microtask. That
   * microtask reads `#target` when it runs, so after several changes in a row only the latest set
   * is described.
   */
  override _WatchedAttributeChanged(name: string, before: string | null, after: string | null): void {
    super._WatchedAttributeChanged(name, before, after);
    if (name === inputIdAttribute) {
      this.#labelInput(after);
      return;
    }
    this.#describe(before && document.getElementById(before), false);
    this.#target = after ? document.getElementById(after) : null;
    if (!this.#target || !(this.#helpIcon ?? this.#requiredMark)) return;
    this.#runSoon('The kx-label is writing described-by on its target.', () => this.#describeTarget());
  }

  /**
   * Creating the label changes its `id` and can change its `class` and `for`, so all attributes
   * are saved.
   */
  protected override _SaveAttributes(element: HTMLElement): void {
    this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this._RestoreAllAttributes();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element: label, OuterWrapper: outer } = this;
    this.#group.className = 'kx-label-group';
    // The group takes the label's place before the label moves into it, which keeps the position
    // in the page.
    label.replaceWith(this.#group);
    this.#group.append(label);
    if (outer) {
      this.#root = outer;
      outer.id ||= this.uuid;
      outer.classList.add('kx-label', 'kx-component');
    } else {
      this.#root = document.createElement('div');
      this.#group.replaceWith(this.#root);
      this.#root.append(this.#group);
      this.#root.className = `kx-label kx-component ${label.className}`;
      label.removeAttribute('class');
    }
    // For a `kx-label` with the ID "l1", the native label becomes "l1|label", and its help icon
    // "l1|label_helpIcon". This has to precede the two refreshes, which derive their IDs from it.
    // The `labelId` option wins over both other sources.
    label.id = this.option('labelId') || (outer ? `${outer.id}${CUSTOM_LABEL_ELEMENT_ID}` : label.id || this.uuid);
    this.#refreshRequired();
    this.#refreshHelp();
  }

  /**
   * Attributes that are already on the root are handled first, then the options. A label without a
   * `kx-label` uses `for` directly. Otherwise the search for the field waits for a microtask, as
   * the field may come later in the page. With only a `labelId`, the target is the first element
   * whose `aria-labelledby` contains that ID as a whole word.
   */
  protected override _AfterCreate(): void {
    super._AfterCreate();
    const root = this.#root;
    const [inputId, setId] = watchedAttributes.map((name) => root.getAttribute(name));
    if (inputId) {
      this.#labelInput(inputId);
    } else if (setId) {
      this.#target = document.getElementById(setId);
      this.#describeTarget();
    }
    const id = this.option('for');
    const labelId = this.option('labelId');
    if (!this._IsCustomElement()) {
      if (id) this.#labelInput(id);
    } else if (id) {
      const description = `The kx-label id='${root.id}' is looking for its form component with id ${id}`;
      this.#runSoon(description, () => this.#findControl(id));
    } else if (labelId) {
      this.#target = document.querySelector(`[aria-labelledby~="${CSS.escape(labelId)}"]`);
      this.#describeTarget();
    }
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // Read before the new value is stored, because the previous field still has to be released.
    const before = this.option('for');
    super._setOption(name, value, flags);
    if (name === 'for') this.#refreshFor(before);
    if (name === 'help') this.#refreshHelp();
    if (name === 'showRequired') this.#refreshRequired();
  }

  get #helpIconId(): string {
    return `${this.element.id}_helpIcon`;
  }

  get #requiredMarkId(): string {
    return `${this.element.id}_requiredIcon`;
  }

  /** Runs `work` after the current task, when the rest of the page exists. The page is busy until then. */
  #runSoon(description: string, work: () => void): void {
    const endBusyState = Context.getContext(this.#root).getBusyContext().addBusyState({ description });
    queueMicrotask(() => {
      // Even if `work` throws, the page must not stay busy.
      try {
        work();
      } finally {
        endBusyState();
      }
    });
  }

  #labelInput(id: string | null): void {
    if (id) this.element.setAttribute('for', id);
    else this.element.removeAttribute('for');
  }

  /**
   * Describes the field first, then names it. A native field is named through `for`, a component
   * through `labelled-by` with the ID of the root. If the root already has an input ID, the native
   * label keeps its link and the naming is skipped. An unknown ID is only logged.
   */
  #findControl(id: string): void {
    const control = document.getElementById(id);
    if (!control) {
      Logger.info(`could not find an element with forOption ${id}`);
      return;
    }
    this.#target = control;
    this.#describeTarget();
    if (this.#root.hasAttribute(inputIdAttribute)) return;
    if (!isCustom(control)) {
      this.#labelInput(id);
      return;
    }
    // The control may still refer to a previous label with the same ID. It only notices changes of the attribute, so
    // the reference is removed first.
    removeIdReference(control, 'labelled-by', this.#root.id);
    addIdReference(control, 'labelled-by', this.#root.id);
  }

  #describeTarget(): void {
    this.#describe(this.#target, true);
  }

  /** Adds the visible required mark and help to a control's descriptions, or removes them. */
  #describe(control: Element | null | '', isWanted: boolean): void {
    if (!control) return;
    // Components have their own attribute, and pass its value on to their input.
    const attribute = isCustom(control) ? 'described-by' : 'aria-describedby';
    const change = (id: string, isShown: boolean) =>
      (isShown ? addIdReference : removeIdReference)(control, attribute, id);
    // A reference is removed whenever its icon or mark doesn't exist, so one call brings both up
    // to date. The IDs come from the label, and can be removed even after the icon is gone.
    change(this.#helpIconId, isWanted && this.#helpIcon !== undefined);
    change(this.#requiredMarkId, isWanted && this.#requiredMark !== undefined);
  }

  #refreshFor(before: string | null): void {
    const control = before && document.getElementById(before);
    if (before) {
      this.#labelInput(null);
      // If this attribute stayed, `#findControl` would return before it names the new field.
      this.#root.removeAttribute(inputIdAttribute);
    }
    if (control) removeIdReference(control, 'labelled-by', this.#root.id);
    this.#describe(control, false);
    // Stays null if the new field isn't found, so later refreshes don't describe the old one
    // again.
    this.#target = null;
    const id = this.option('for');
    if (id) this.#findControl(id);
  }

  #refreshRequired(): void {
    if (!this.option('showRequired')) {
      this.#requiredMark?.remove();
      this.#requiredMark = undefined;
    } else if (!this.#requiredMark) {
      const mark = document.createElement('span');
      mark.id = this.#requiredMarkId;
      mark.className = 'kx-label-required-icon';
      mark.role = 'img';
      this.element.after(mark);
      this.#requiredMark = mark;
    }
    if (this.#requiredMark) this.#requiredMark.title = this.getTranslatedString('tooltipRequired');
    // During creation there is no target yet, so this does nothing, and `_AfterCreate` writes the
    // references.
    this.#describeTarget();
  }

  /**
   * Replaces the icon on each call. Either a definition or a source is enough: with a source
   * alone, the translated tooltip becomes the text.
   */
  #refreshHelp(): void {
    const { definition, source } = this.option('help') ?? {};
    this.#helpIcon?.remove();
    // Cleared before the new icon is created, since its constructor throws if the URL is not
    // allowed.
    this.#helpIcon = undefined;
    if (definition || source) {
      const text = definition || this.getTranslatedString('tooltipHelp');
      this.#helpIcon = new HelpIcon(this.#helpIconId, text, source, this.#root);
      this.#group.append(this.#helpIcon.element);
    }
    this.#describeTarget();
  }
}

defineWidget(kxLabel, Label);
