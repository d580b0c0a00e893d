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

/** Stands at a group that is closed: points to where its rows will come from. */
export function CollapseIcon(props: IconProps) {
  const Chevron = withDirectionIcon(SvgIcoChevronRight, SvgIcoChevronLeft);
  return <Chevron {...props} />;
}

/** The icons that components show, by what they stand for. */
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
