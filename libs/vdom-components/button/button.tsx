import { type ComponentChildren, type Ref, toChildArray } from 'preact';
import { classNames } from '../utils/classNames.ts';
import './button.css';

/** Classes of the theme's own buttons, and of the variants that this component adds. */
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
  /** "icons" shows the label if there are no icons. */
  readonly display?: 'label' | 'icons' | 'all' | undefined;
  readonly variant?: keyof typeof variants | undefined;
  readonly size?: keyof typeof sizes | undefined;
  /** "bottom" is for a button that fills the lower edge of its container. */
  readonly edge?: 'none' | 'bottom' | undefined;
  /** As a CSS length. */
  readonly width?: string | undefined;
  readonly isDisabled?: boolean | undefined;
  readonly title?: string | undefined;
  /** Name for screen readers, if the label isn't sufficient. */
  readonly accessibleLabel?: string | undefined;
  readonly onAction?: ((detail: { readonly originalEvent: MouseEvent }) => void) | undefined;
  readonly ref?: Ref<HTMLButtonElement>;
}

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
