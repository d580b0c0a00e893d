import type { ComponentChildren } from 'preact';
import { usePress } from '../hooks/usePress.ts';
import { classNames } from '../utils/classNames.ts';
import './link.css';

interface Props {
  readonly href?: string | undefined;
  readonly target?: string | undefined;
  readonly variant?: 'default' | 'primary' | 'secondary' | undefined;
  /** "embedded" is for a link in running text. A "standalone" link is large enough for a thumb. */
  readonly placement?: 'standalone' | 'embedded' | undefined;
  readonly onClick?: ((event: MouseEvent | KeyboardEvent) => void) | undefined;
  readonly children?: ComponentChildren;
}

const ignore = () => {};

export function Link(props: Props) {
  const { href, target, variant = 'default', placement = 'standalone', onClick = ignore, children } = props;
  const { pressProps } = usePress(onClick);
  const classes = ['kx-link', `kx-link-${placement}`, variant !== 'default' && `kx-link-${variant}`];
  // A page that opens in another window must not have access to this one.
  const rel = target === '_blank' ? 'noreferrer' : undefined;
  const address = href === undefined ? {} : { href };
  return (
    <a {...pressProps} {...address} class={classNames(classes)} target={target} rel={rel}>
      {children}
    </a>
  );
}
