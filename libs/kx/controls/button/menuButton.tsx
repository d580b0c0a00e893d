/*
 * Defines `kx-menu-button`, whose click opens a menu instead of firing an action event. The base
 * class keeps the event that opened the menu in its state; this class passes the click on and
 * derives from that state whether the menu is open.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { defineComponent, type PropsOf } from '../../vdom/defineComponent.ts';
import { ButtonBase, type ButtonProps, buttonDetails, buttonProperties, buttonSlots } from './buttonBase.tsx';
import '../menu/menu.ts';

const kxMenuButton = element('kx-menu-button', buttonProperties, { ...buttonDetails, slots: [...buttonSlots, 'menu'] });

export type MenuButtonProps = ButtonProps & PropsOf<typeof kxMenuButton>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-menu-button': ElementOf<typeof kxMenuButton, MenuButton>;
  }
}

/** A button that opens the menu in its slot. */
export class MenuButton extends ButtonBase<MenuButtonProps> {
  override render() {
    const isOpen = this.state.trigger !== undefined;
    // Preact writes `aria-expanded` for false too, so a closed menu is reported as closed instead
    // of the attribute being left out.
    const native = { 'aria-haspopup': 'menu', 'aria-expanded': isOpen } as const;
    return this.renderButton({ native, menu: this.props.menu, onClick: this.#open });
  }

  readonly #open = (event: MouseEvent): void => this.openMenu({ event });
}

defineComponent(kxMenuButton, MenuButton);
