import { type ButtonHTMLAttributes, Component, type ComponentChildren, createRef, toChildArray } from 'preact';
import { boolean, object, oneOf, string } from '../../elements/property.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { PropsIn } from '../../vdom/defineComponent.ts';
import { Root } from '../../vdom/root.ts';
import { makeActiveable, makeHoverable } from '../../widget/pointerClasses.ts';
import { type MenuTrigger, VMenu } from '../menu/vMenu.tsx';
import { type Chroming, chromings, classesOf, isChroming } from './chroming.ts';
import '../../kernel/dom/pressedControls.ts';
import './button.css';

const firstInteractionCallbacks = new WeakMap<Element, () => void>();

function reportFirstInteraction({ target }: Event): void {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const callback = firstInteractionCallbacks.get(element);
    firstInteractionCallbacks.delete(element);
    callback?.();
  }
}

// Never removed. These listeners run before all others that react to a pointer or the focus.
for (const type of ['pointerover', 'focus']) {
  document.addEventListener(type, reportFirstInteraction, { capture: true, passive: true });
}

/**
 * Calls back when a pointer or the focus reaches an element for the first time. Lists contain hundreds of buttons, of
 * which users touch only a few, and adding all their listeners takes longer than rendering them.
 */
function onFirstInteraction(element: Element, callback: () => void): void {
  firstInteractionCallbacks.set(element, callback);
}

/** Properties of all elements that look like buttons. */
export const buttonProperties = {
  disabled: boolean.or(false),
  /** "icons" shows the label if there are no icons. */
  display: oneOf('all', 'icons', 'label').or('all'),
  /** Replaces the content. */
  label: string,
  translations: object(),
  chroming: oneOf(...chromings)
    .consumes('containerChroming')
    .orFrom(getChromingOfTheme),
};

export const buttonDetails = {
  methods: ['refresh', 'focus', 'blur'],
  extension: { _OBSERVED_GLOBAL_PROPS: ['id', 'title', 'aria-label', 'aria-labelledby', 'aria-describedby'] },
} as const;

export const buttonSlots = ['', 'startIcon', 'endIcon'] as const;

export interface ButtonProps extends PropsIn<typeof buttonProperties, readonly [], typeof buttonSlots> {
  readonly id?: string;
  readonly title?: string;
  readonly 'aria-label'?: string;
  readonly 'aria-labelledby'?: string;
  readonly 'aria-describedby'?: string;
}

function getChromingOfTheme(): Chroming {
  const [chroming] = ThemeUtils.getCachedCSSVarValues(['--kx-private-button-global-chroming-default']);
  return isChroming(chroming) ? chroming : 'solid';
}

interface ButtonState {
  /** The event that opened the menu. Undefined while the menu is closed. */
  readonly trigger?: MenuTrigger | undefined;
  /** Tooltip with the text of a button that shows only icons. */
  readonly derivedTitle?: string | undefined;
}

interface RenderOptions {
  readonly onClick: (event: MouseEvent) => void;
  /** Rendered while the menu is open. */
  readonly menu: ComponentChildren;
  /** Additional attributes of the native button. */
  readonly native?: ButtonHTMLAttributes;
}

const isFilled = (children: ComponentChildren) => toChildArray(children).length > 0;

/** Contains a native button, which gets the focus and represents the element to screen readers. */
export abstract class ButtonBase<Props extends ButtonProps> extends Component<Props, ButtonState> {
  protected readonly root = createRef<HTMLElement>();
  readonly #button = createRef<HTMLButtonElement>();
  readonly #text = createRef<HTMLSpanElement>();
  readonly #textId = `${this.props.id ?? ''}${getUniqueId()}|text`;
  /** Defined when a pointer or the focus has reached the button. */
  #ended: AbortController | undefined;

  refresh(): void {
    this.forceUpdate();
  }

  focus(): void {
    this.#button.current?.focus();
  }

  blur(): void {
    this.#button.current?.blur();
  }

  override componentDidMount(): void {
    const { current: element } = this.root;
    if (!element) return;
    onFirstInteraction(element, () => {
      this.#ended = new AbortController();
      this.addInteractionListeners(element, this.#ended.signal);
    });
  }

  override componentWillUnmount(): void {
    this.#ended?.abort();
  }

  /** Starts showing hover, focus and press states, and forwarding focus events. */
  protected addInteractionListeners(element: HTMLElement, signal: AbortSignal): void {
    const ends = [
      makeFocusable({ element, applyHighlight: true }),
      makeHoverable({ element, afterToggle: this.#deriveTitle }),
      makeActiveable({ element }),
    ];
    signal.addEventListener('abort', () => {
      for (const end of ends) end();
    });
    const { current: button } = this.#button;
    const showPressedState = ({ type, key }: KeyboardEvent) => {
      if (key === 'Enter' || key === ' ') element.classList.toggle('kx-active', type === 'keydown');
    };
    // The focus event of the native button doesn't bubble, so listeners on the element wouldn't receive it.
    const reportFocus = ({ type, relatedTarget }: FocusEvent) =>
      element.dispatchEvent(new FocusEvent(type, { relatedTarget }));
    for (const type of ['keydown', 'keyup'] as const) button?.addEventListener(type, showPressedState, { signal });
    for (const type of ['focus', 'blur'] as const) button?.addEventListener(type, reportFocus, { signal });
  }

  protected openMenu(trigger: MenuTrigger): void {
    this.setState({ trigger });
  }

  /** Renders the element with its native button, and the menu while it's open. */
  protected renderButton({ native, menu, onClick }: RenderOptions) {
    const { disabled, id, title, label, chroming = getChromingOfTheme() } = this.props;
    const { trigger, derivedTitle } = this.state;
    const { current: launcher } = this.root;
    const { content, names, showsOnlyIcons } = this.#getContentAndNames();
    return (
      <Root
        class={`${classesOf(chroming, showsOnlyIcons)} ${disabled ? 'kx-disabled' : 'kx-enabled'}`}
        id={id}
        title={derivedTitle ?? title ?? label}
        aria-disabled={disabled ? 'true' : undefined}
        onClick={disabled ? undefined : onClick}
        ref={this.root}
      >
        <button
          type="button"
          class="kx-button-button"
          disabled={disabled}
          aria-describedby={this.props['aria-describedby']}
          {...names}
          {...native}
          ref={this.#button}
        >
          <div class="kx-button-label">{content}</div>
        </button>
        {trigger && launcher && (
          <VMenu eventObj={trigger} launcherElement={launcher} onCloseCallback={this.#forgetTrigger}>
            {menu}
          </VMenu>
        )}
      </Root>
    );
  }

  readonly #forgetTrigger = (): void => this.setState({ trigger: undefined });

  #getContentAndNames() {
    const { display, children, startIcon, endIcon } = this.props;
    // Applications bind texts that are null until they're available.
    const label = this.props.label ?? undefined;
    const { 'aria-label': ariaLabel, 'aria-labelledby': ariaLabelledBy } = this.props;
    const isNamed = ariaLabel !== undefined || ariaLabelledBy !== undefined;
    const hasIcons = isFilled(startIcon) || isFilled(endIcon);
    const hasText = label !== undefined || isFilled(children);
    const showsOnlyIcons = hasIcons && (display === 'icons' || !hasText);
    const icon = (nodes: ComponentChildren, side: string) =>
      isFilled(nodes) && (
        <span class={`kx-button-icon ${display === 'label' ? 'kx-helper-hidden ' : ''}${side}`}>{nodes}</span>
      );
    const isLabelOnlySpoken = showsOnlyIcons && label !== undefined;
    const text = hasText && !isLabelOnlySpoken && (
      <span
        class={`kx-button-text${showsOnlyIcons ? ' kx-helper-hidden-accessible' : ''}`}
        id={this.#textId}
        ref={this.#text}
      >
        {label ?? children}
      </span>
    );
    return {
      showsOnlyIcons,
      content: [icon(startIcon, 'kx-start'), text, icon(endIcon, 'kx-end')],
      names: {
        'aria-label': ariaLabel ?? (isLabelOnlySpoken && !isNamed ? label : undefined),
        'aria-labelledby': ariaLabelledBy ?? (text && !isNamed ? this.#textId : undefined),
      },
    };
  }

  /** Called only when a mouse hovers over the button, because only mouse users see tooltips. */
  readonly #deriveTitle = (): void => {
    const { title, display } = this.props;
    const text = display === 'icons' && title === undefined ? this.#text.current?.textContent.trim() : undefined;
    if (text !== this.state.derivedTitle) this.setState({ derivedTitle: text });
  };
}
