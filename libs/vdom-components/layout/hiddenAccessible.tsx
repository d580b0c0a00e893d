import type { ComponentChildren } from 'preact';
import './layout.css';

/** For readers of the screen alone. */
export const HiddenAccessible = ({ children }: { readonly children?: ComponentChildren }) => (
  <span class="kx-hidden-accessible">{children}</span>
);
