/*
 * Declares the avatar element and renders it with the drawing from vdom-components. Most
 * properties pass through unchanged, but the icon class becomes a child span and the aria-label
 * becomes the accessible label.
 */
import { type ElementOf, element, oneOf, string } from 'kxs/kxelement';
import { type PropsOf, Root } from 'kxs/kxvcomponent';
import { avatarBackgrounds, avatarSizes, Avatar as Drawing } from 'vdom-components/avatar';
import { definePackElement } from '../definePackElement.ts';

const avatar = element(
  'kx-c-avatar',
  {
    src: string.as<string | null>(),
    initials: string.as<string | null>(),
    /** CSS classes that turn an empty element into an icon. */
    iconClass: string,
    shape: oneOf('square', 'circle').or('square'),
    background: oneOf(...avatarBackgrounds).or('neutral'),
    size: oneOf(...avatarSizes).or('md'),
  },
  { extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label'] } },
);

declare global {
  interface HTMLElementTagNameMap {
    'kx-c-avatar': ElementOf<typeof avatar>;
  }
}

/**
 * The declaration lists aria-label as an observed global property, not among its own, so PropsOf
 * needs this addition.
 */
interface Observed {
  readonly 'aria-label'?: string;
}

/**
 * An empty or missing iconClass creates no span.
 */
export const Avatar = definePackElement(
  avatar,
  ({ iconClass, 'aria-label': accessibleLabel, ...looks }: PropsOf<typeof avatar> & Observed) => (
    <Root>
      <Drawing {...looks} accessibleLabel={accessibleLabel}>
        {iconClass && <span class={iconClass} />}
      </Drawing>
    </Root>
  ),
);
