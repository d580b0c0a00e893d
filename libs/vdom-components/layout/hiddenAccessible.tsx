import type { ComponentChildren } from 'preact';
import './layout.css';

/** Content for screen readers only. */
export const HiddenAccessible = ({ children }: { readonly children?: ComponentChildren }) => (
  <span class="kx-hidden-accessible">{children}</span>
);
