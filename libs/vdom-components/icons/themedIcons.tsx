/*
 * Assigns icons to purposes, so that a drawing can be exchanged here without touching the
 * components that use it. CollapseIcon is a component of its own, since the text direction is only
 * known during rendering.
 */
import { withDirectionIcon } from './environmentIcons.ts';
import type { IconProps } from './icon.tsx';
import {
  SvgCheckboxOff,
  SvgCheckboxOn,
  SvgIcoChevronDown,
  SvgIcoChevronLeft,
  SvgIcoChevronRight,
  SvgIcoErrorS,
  SvgIcoInformationS,
  SvgIcoSuccessS,
  SvgIcoView,
  SvgIcoViewHide,
  SvgIcoWarningS,
} from './icons.tsx';

/** Icon of a collapsed group. Points in the text direction. */
export function CollapseIcon(props: IconProps) {
  // Both candidates are created at module level, so the component type only changes when the
  // direction does.
  const Chevron = withDirectionIcon(SvgIcoChevronRight, SvgIcoChevronLeft);
  return <Chevron {...props} />;
}

/** Icons of the components, by purpose. */
export const iconsThemed = {
  CollapseIcon,
  ExpandIcon: SvgIcoChevronDown,
  MessageErrorIcon: SvgIcoErrorS,
  MessageWarningIcon: SvgIcoWarningS,
  MessageInfoIcon: SvgIcoInformationS,
  MessageConfirmationIcon: SvgIcoSuccessS,
  ViewIcon: SvgIcoView,
  ViewHideIcon: SvgIcoViewHide,
  CheckboxOffIcon: SvgCheckboxOff,
  CheckboxOnIcon: SvgCheckboxOn,
} as const;
