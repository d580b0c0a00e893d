import type { ComponentType } from 'preact';
import { useTheme, useUser } from '../hooks/environment.ts';

/**
 * Chooses the icon for the current text direction. Like a hook, it can only be called while a component is rendered.
 */
export const withDirectionIcon = <Props>(
  leftToRight: ComponentType<Props>,
  rightToLeft: ComponentType<Props>,
): ComponentType<Props> => (useUser().direction === 'ltr' ? leftToRight : rightToLeft);

/**
 * Chooses the icon for the name of the current theme. Like a hook, it can only be called while a component is rendered.
 */
export const withThemeIcon = <Props>(
  icons: Readonly<Record<string, ComponentType<Props>>>,
): ComponentType<Props> | undefined => icons[useTheme().name];
