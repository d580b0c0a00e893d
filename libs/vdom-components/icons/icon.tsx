import type { ComponentChildren } from 'preact';
import { classTable } from '../interpolations/interpolation.ts';
import { classNames } from '../utils/classNames.ts';
import './icon.css';

export const iconSizes = ['1em', '1x', '2x', '3x', '4x', '5x', '6x', '7x', '8x', '9x', '10x', '11x', '12x'] as const;

export const iconColors = [
  'primary',
  'secondary',
  'disabled',
  'danger',
  'warning',
  'success',
  'info',
  'currentColor',
] as const;

const sizeClasses = classTable('kx-icon', iconSizes);
const colorClasses = classTable('kx-icon', iconColors);

export interface IconProps {
  /** As large as the text around it, or a multiple of the spacing unit. */
  readonly size?: (typeof iconSizes)[number] | undefined;
  readonly color?: (typeof iconColors)[number] | undefined;
  /** Names an icon that says something which no text beside it does. */
  readonly accessibleLabel?: string | undefined;
}

interface FrameProps extends IconProps {
  readonly viewBox?: string | undefined;
  readonly children?: ComponentChildren;
}

/** Draws its children as an icon. */
export function Icon(props: FrameProps) {
  const { size = '1em', color = 'currentColor', accessibleLabel = '', viewBox = 'none', children } = props;
  const naming = accessibleLabel ? { role: 'img' as const } : { 'aria-hidden': true };
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: it is hidden where it has none
    <svg
      {...naming}
      class={classNames([colorClasses[color], sizeClasses[size]])}
      width="1em"
      height="1em"
      viewBox={viewBox}
      fill="currentColor"
    >
      {accessibleLabel && <title>{accessibleLabel}</title>}
      {children}
    </svg>
  );
}
