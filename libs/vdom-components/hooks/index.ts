export { type BreakpointMatches, type Breakpoints, defaultBreakpoints } from './breakpoints.ts';
export { useTheme, useTranslationBundle, useUser } from './environment.ts';
export {
  FormContext,
  FormFieldContext,
  type FormFieldState,
  type FormSettings,
  useFormContext,
  useFormFieldContext,
} from './formContext.ts';
export { type Actionable, useActionable } from './useActionable.ts';
export { type ActiveProps, useActive } from './useActive.ts';
export { useBreakpoints, useBreakpointValues } from './useBreakpoints.ts';
export { useContainerBreakpoints, useContainerBreakpointValues } from './useContainerBreakpoints.ts';
export { useDebounce } from './useDebounce.ts';
export type { DisablingOptions } from './useFlag.ts';
export * from './useFloating.ts';
export { type FocusProps, useFocus } from './useFocus.ts';
export { type FocusWithinOptions, type FocusWithinProps, useFocusWithin } from './useFocusWithin.ts';
export { useFormReset } from './useFormReset.ts';
export { type HoverProps, useHover } from './useHover.ts';
export { useId } from './useId.ts';
export { useLatest } from './useLatest.ts';
export { type ElementRef, type OutsideClickOptions, useOutsideClick } from './useOutsideClick.ts';
export { type PanOptions, type PanProps, type PanStep, usePan } from './usePan.ts';
export { type PressOptions, type PressProps, usePress } from './usePress.ts';
export { useSelectedText } from './useSelectedText.ts';
export { type SwipeDirection, type SwipeOptions, type SwipeProps, useSwipe } from './useSwipe.ts';
export { type LongPressOptions, type TapPosition, type TapProps, useLongPress, useTap } from './useTap.ts';
export { type TimerOptions, useLoadingIndicatorTimer, useTimer } from './useTimer.ts';
export { type Toggle, useToggle } from './useToggle.ts';
export { type TouchProps, useTouch } from './useTouch.ts';
export { useUncontrolledState } from './useUncontrolledState.ts';
export { type ScrollerSource, useViewportIntersect } from './useViewportIntersect.ts';
