import { type ComponentChildren, type Ref, toChildArray } from 'preact';
import { classNames } from '../utils/classNames.ts';
import './button.css';

/** The theme's own buttons, and what this one adds to them. */
const variants = {
  borderless: 'kx-push-button-plain',
  outlined: 'vkm-button-outline',
  solid: 'vkm-button-second',
  callToAction: '',
  danger: 'kx-push-button-danger',
} as const;

const sizes = { sm: 'vkm-button-small', md: '', lg: 'vkm-button-large' } as const;

export interface ButtonProps {
  readonly label?: string | undefined;
  readonly startIcon?: ComponentChildren;
  readonly endIcon?: ComponentChildren;
  /** "icons" shows the label where there are none. */
  readonly display?: 'label' | 'icons' | 'all' | undefined;
  readonly variant?: keyof typeof variants | undefined;
  readonly size?: keyof typeof sizes | undefined;
  /** "bottom": it fills the lower end of whatever it belongs to. */
  readonly edge?: 'none' | 'bottom' | undefined;
  /** A CSS length. */
  readonly width?: string | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly title?: string | undefined;
  /** The name where the label does not say enough. */
  readonly accessibleLabel?: string | undefined;
  readonly onAction?: ((detail: { readonly originalEvent: MouseEvent }) => void) | undefined;
  readonly ref?: Ref<HTMLButtonElement>;
}

/** Does one thing when it is pressed. */
export function Button({
  label,
  startIcon,
  endIcon,
  display = 'all',
  variant = 'outlined',
  size = 'md',
  edge = 'none',
  width,
  isDisabled,
  title,
  accessibleLabel,
  onAction,
  ref,
}: ButtonProps) {
  const hasIcons = display !== 'label' && toChildArray([startIcon, endIcon]).length > 0;
  const showsOnlyIcons = hasIcons && (display === 'icons' || !label);
  const classes = [
    'kx-push-button vkm-button',
    variants[variant],
    sizes[size],
    edge === 'bottom' && 'kx-push-button-bottom',
    showsOnlyIcons && 'kx-push-button-icons',
  ];
  return (
    <button
      type="button"
      class={classNames(classes)}
      style={{ inlineSize: width ?? '' }}
      disabled={isDisabled ?? false}
      title={title ?? (showsOnlyIcons ? label : undefined)}
      aria-label={accessibleLabel ?? (showsOnlyIcons ? label : undefined)}
      onClick={(event) => onAction?.({ originalEvent: event })}
      ref={ref ?? null}
    >
      {hasIcons && startIcon}
      {!showsOnlyIcons && label}
      {hasIcons && endIcon}
    </button>
  );
}
