export { withDirectionIcon, withThemeIcon } from './environmentIcons.ts';
export { Icon, type IconProps, iconColors, iconSizes } from './icon.tsx';
export {
  SvgCheckboxOff as CheckboxOff,
  SvgCheckboxOn as CheckboxOn,
  SvgIcoChevronDown as IcoChevronDown,
  SvgIcoChevronLeft as IcoChevronLeft,
  SvgIcoChevronRight as IcoChevronRight,
  SvgIcoErrorS as IcoErrorS,
  SvgIcoInformationS as IcoInformationS,
  SvgIcoSuccessS as IcoSuccessS,
  SvgIcoView as IcoView,
  SvgIcoViewHide as IcoViewHide,
  SvgIcoWarningS as IcoWarningS,
} from './icons.tsx';
export { iconsThemed } from './themedIcons.tsx';
