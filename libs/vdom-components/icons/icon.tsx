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
  /** "1em" is as large as the surrounding text. The others are multiples of the spacing unit. */
  readonly size?: (typeof iconSizes)[number] | undefined;
  readonly color?: (typeof iconColors)[number] | undefined;
  /** Name for screen readers. Needed if no text beside the icon says the same. */
  readonly accessibleLabel?: string | undefined;
}

interface FrameProps extends IconProps {
  readonly viewBox?: string | undefined;
  readonly children?: ComponentChildren;
}

/** Renders its children as an SVG icon. */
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
