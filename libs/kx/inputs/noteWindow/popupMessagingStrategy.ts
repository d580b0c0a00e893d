import { isTouchSupported } from '../../kernel/dom/recentInput.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import { hasContent, renderMessages, renderText } from '../../messages/strategies/renderMessages.ts';
import type { Popup } from '../../popup/element/popup.ts';
import type { PopupAnimation } from '../../popup/element/popupElementOptions.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { onLongPress } from './longPress.ts';
import { destroyFreePopup, getNextFreePopup, getPopupContentNode } from './popupPool.ts';
import './noteWindow.css';

/** Controls whose note window also opens when the mouse points at them. */
const openedByMouse = new Set([
  'kxRadioset',
  'kxCheckboxset',
  'kxSwitch',
  'kxSlider',
  'kxColorSpectrum',
  'kxColorPalette',
]);
/** Controls whose note window also opens after a long press with a finger. */
const openedByPress = new Set(['kxRadioset', 'kxCheckboxset']);

function getAnimation(): PopupAnimation {
  const animation = ThemeUtils.parseJSONFromFontFamily('kx-messaging-popup-option-defaults')?.animation;
  return { ...(isPlainRecord(animation) && animation), actionPrefix: 'notewindow' };
}

function renderHint(kind: string, text: string): HTMLElement {
  const hint = document.createElement('div');
  hint.className = `kx-form-control-hint kx-form-control-hint-${kind}`;
  hint.append(renderText(text));
  return hint;
}

/** Shows messages and hints in a popup beside the control while the user is focusing or pointing at it. */
export class PopupMessagingStrategy extends MessagingStrategy<AssistedControl> {
  readonly #ended = new AbortController();
  /** The popup that is open or opening. */
  #popup: Popup | undefined;

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    const control = this.GetComponent();
    const launcher = this.GetLauncher();
    if (!control || !launcher) return;
    const { signal } = this.#ended;
    launcher.addEventListener('focusin', () => this.#open(':focus-within'), { signal });
    if (openedByMouse.has(control.widgetName)) {
      launcher.addEventListener('mouseenter', () => this.#open(':hover'), { signal });
      launcher.addEventListener('mouseleave', () => this.close(), { signal });
    }
    if (openedByPress.has(control.widgetName) && isTouchSupported()) onLongPress(launcher, () => this.#open(), signal);
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this.#refreshOrOpen();
  }

  override update(): void {
    this.#refreshOrOpen();
  }

  override deactivate(): void {
    this.#ended.abort();
    this.close();
    destroyFreePopup();
    super.deactivate();
  }

  override close(): void {
    this.#popup?.close();
  }

  #refreshOrOpen(): void {
    if (this.#popup) this.#refresh(this.#popup);
    else if (this.GetLauncher()?.contains(document.activeElement)) this.#open(':focus-within', true);
  }

  #refresh(popup: Popup): void {
    const content = this.#render();
    // If the popup is still opening, `#closeIfOutdated` closes it later.
    if (content.length === 0 && popup.isOpen()) {
      popup.close();
      return;
    }
    const node = getPopupContentNode(popup);
    if (hasContent(node, content)) return;
    node.replaceChildren(...content);
    popup.refresh();
  }

  /**
   * `requiredState` is a selector that the launcher must still match when the popup has opened. Otherwise the popup
   * closes again. `isNewContent` is true if the content changed while the control already had the focus. Screen readers
   * then announce it. Otherwise they read it as the field's description.
   */
  #open(requiredState = '*', isNewContent = false): void {
    const control = this.GetComponent();
    const launcher = this.GetLauncher();
    if (!control || !launcher) return;
    if (this.#popup) {
      this.#refresh(this.#popup);
      return;
    }
    const content = this.#render();
    if (content.length === 0) return;
    const popup = getNextFreePopup();
    this.#popup = popup;
    const forgetPopup = () => {
      if (this.#popup === popup) this.#popup = undefined;
    };
    const forwardEvent = (type: string) => (event: CustomEvent, data: object) => {
      event.stopPropagation();
      return control._trigger(type, event, data);
    };
    const node = getPopupContentNode(popup);
    node.ariaLive = 'off';
    node.replaceChildren(...content);
    popup.option({
      animation: control._IsCustomElement() ? getAnimation() : null,
      animateStart: forwardEvent('animateStart'),
      animateEnd: forwardEvent('animateEnd'),
      open: () => {
        node.ariaLive = 'polite';
        // Screen readers only announce content that is added to an element that is already shown.
        if (isNewContent) node.replaceChildren(...this.#render());
        this.#closeIfOutdated(popup, requiredState);
      },
      // A closing popup can't be reopened, and the control may need another one.
      beforeClose: forgetPopup,
      close: () => {
        forgetPopup();
        node.replaceChildren();
      },
    });
    const of = control._GetMessagingPositionElement();
    popup.open(launcher, { my: 'start bottom', at: 'end top', collision: 'flipcenter', of });
  }

  /** Closes the popup if the user has moved on or corrected the value while it was opening. */
  #closeIfOutdated(popup: Popup, requiredState: string): void {
    const isStillActive = this.GetLauncher()?.matches(requiredState) ?? false;
    if (!isStillActive || this.#render().length === 0) popup.close();
  }

  #render(): readonly Node[] {
    const control = this.GetComponent();
    if (!control || control.readOption('disabled') === true || control.readOption('readOnly') === true) return [];
    const messages = this.ShowMessages() ? renderMessages(this.GetMessages()) : [];
    const hints = this.#renderHints();
    if (hints.length === 0) return messages;
    const block = document.createElement('div');
    block.className = 'kx-form-control-hints';
    block.append(...hints);
    return messages.length > 0 ? [...messages, document.createElement('hr'), block] : [block];
  }

  #renderHints(): readonly HTMLElement[] {
    const title = this.ShowTitle() ? this.GetTitle() : '';
    return [
      ...(this.ShowConverterHint() ? this.GetConverterHint() : []).map((hint) => renderHint('converter', hint)),
      ...(this.ShowValidatorHint() ? this.GetValidatorHints() : []).map((hint) => renderHint('validator', hint)),
      ...(title ? [renderHint('title', title)] : []),
    ];
  }
}
