/*
 * Renders a chip that acts as a switch but keeps no state of its own. Activating it reports the
 * opposite value to the owner, and aria-checked follows once the owner passes a new isSelected.
 */
import type { ComponentChildren } from 'preact';
import { useActionable } from '../hooks/useActionable.ts';
import { classNames } from '../utils/classNames.ts';
import type { ValueUpdateDetail } from '../utils/valueUpdateDetail.ts';
import './chip.css';

export interface ChipProps {
  readonly isSelected?: boolean | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly accessibleLabel?: string | undefined;
  readonly onToggle?: ((change: ValueUpdateDetail<boolean>) => void) | undefined;
  readonly children?: ComponentChildren;
}

/** Small switch. Its owner decides whether it's on. */
export function Chip({ isSelected = false, isDisabled = false, accessibleLabel, onToggle, children }: ChipProps) {
  const toggle = () => onToggle?.({ previousValue: isSelected, value: !isSelected });
  const { actionableProps, isActive, isHover } = useActionable(toggle, { isDisabled, isSuppressDup: false });
  // Must come after the hook, since hooks have to run in the same order on every render. A
  // disabled chip has no switch role, tab stop or handlers.
  if (isDisabled) return <div class="kx-chip kx-chip-disabled">{children}</div>;
  // Being selected or active wins over hovering.
  const state = isSelected || isActive ? 'kx-chip-info' : isHover ? 'kx-chip-subtle' : 'kx-chip-subtle-lighter';
  return (
    <div
      {...actionableProps}
      class={classNames(['kx-chip', state])}
      role="switch"
      tabIndex={0}
      aria-checked={isSelected}
      aria-label={accessibleLabel}
    >
      {children}
    </div>
  );
}
