/*
 * Defines the `kx-avatar` element and the component that draws it as one decorative `div`. An icon
 * wins over a picture, and a picture wins over initials; a placeholder icon appears if all three
 * are absent. The shape comes from the property or, if that isn't set, from a CSS variable of the
 * theme. The component keeps no state of its own.
 */
import { avatarBackgrounds, avatarSizes, cssUrl } from 'vdom-components/avatar';
import { classNames } from 'vdom-components/utils';
import { type ElementOf, element } from '../../elements/element.ts';
import { oneOf, string } from '../../elements/property.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { defineComponent } from '../../vdom/defineComponent.ts';
import './avatar.css';

const avatar = element('kx-avatar', {
  background: oneOf(...avatarBackgrounds, 'mauve', 'red', 'forest').or('neutral'),
  /** Shown unchanged. They aren't derived from a name. */
  initials: string.as<string | null>(),
  size: oneOf(...avatarSizes, 'xxs', 'xxl').or('md'),
  /** URL of a picture. It's shown unless there is an icon. */
  src: string.as<string | null>(),
  /** CSS classes that show an icon in an empty element. */
  iconClass: string.or(''),
  shape: oneOf('square', 'circle').orFrom(getShapeOfTheme),
});

declare global {
  interface HTMLElementTagNameMap {
    'kx-avatar': ElementOf<typeof avatar>;
  }
}

/**
 * Gives a square for whatever the theme's variable holds other than `circle`, including no value
 * at all.
 */
function getShapeOfTheme(): 'square' | 'circle' {
  const [shape] = ThemeUtils.getCachedCSSVarValues(['--kx-private-avatar-global-shape-default']);
  return shape === 'circle' ? 'circle' : 'square';
}

/** Hidden from screen readers, because avatars are shown beside the name that they belong to. */
export const Avatar = defineComponent(
  avatar,
  ({ background, initials, size, src, iconClass, shape = getShapeOfTheme() }) => {
    // An icon class discards the picture here, so that the class list and the markup below agree.
    // With both `src` and `iconClass` set, `picture` is undefined and the element gets
    // `kx-avatar-no-image`.
    const picture = iconClass ? undefined : src;
    const classes = [
      'kx-avatar',
      `kx-avatar-bg-${background}`,
      `kx-avatar-${size}`,
      shape === 'circle' ? 'kx-avatar-circle' : 'kx-avatar-square',
      picture ? 'kx-avatar-image' : 'kx-avatar-no-image',
      !picture && initials && 'kx-avatar-has-initials',
    ];
    // Used only where there is no picture. Empty initials count as absent, so they lead to the
    // placeholder.
    const figure = iconClass ? (
      <div class={`kx-avatar-icon ${iconClass}`} />
    ) : initials ? (
      <div class="kx-avatar-initials kx-avatar-background-image">{initials}</div>
    ) : (
      <div class="kx-avatar-background-image kx-avatar-placeholder-icon" />
    );
    return (
      <div class={classNames(classes)} aria-hidden="true">
        {picture ? (
          <div class="kx-avatar-background-image" style={{ backgroundImage: cssUrl(picture) }} />
        ) : (
          <>
            <div class="kx-avatar-background kx-avatar-background-image" />
            {figure}
          </>
        )}
      </div>
    );
  },
);
