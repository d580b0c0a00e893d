import type { ComponentChildren } from 'preact';
import { customElement } from '../../vdom/customElement.ts';
import type { VComponentMetadata } from '../../vdom/definition.ts';
import { ButtonBase, type ButtonProps, buttonDefaults, buttonMetadata } from './buttonBase.tsx';
import '../menu/register.ts';

export interface MenuButtonProps extends ButtonProps {
  readonly menu?: ComponentChildren;
}

/** Opens the menu in its slot. */
export class MenuButton extends ButtonBase<MenuButtonProps> {
  static readonly defaultProps = buttonDefaults;
  static readonly metadata: VComponentMetadata = {
    ...buttonMetadata,
    slots: { ...buttonMetadata.slots, menu: {} },
  };

  override render() {
    const isOpen = this.state.trigger !== undefined;
    const native = { 'aria-haspopup': 'menu', 'aria-expanded': isOpen } as const;
    return this.renderButton({ native, menu: this.props.menu, onClick: this.#open });
  }

  readonly #open = (event: MouseEvent): void => this.openMenu({ event });
}

customElement('kx-menu-button')(MenuButton);
