import { useEffect, useState } from 'preact/hooks';
import './layout.css';

interface Props {
  /** "assertive" interrupts other announcements. */
  readonly type?: 'polite' | 'assertive' | undefined;
  /** Whether to announce the whole text again when a part of it changes. */
  readonly atomic?: 'true' | 'false' | undefined;
  /** How long a text must stay the same before it's announced, in milliseconds. */
  readonly timeout?: number | undefined;
  readonly children?: string | undefined;
}

/**
 * Lets screen readers announce a text whenever it changes. They ignore text that a region already contains when it's
 * added to the page, so even the first text appears with a delay.
 */
export function LiveRegion({ type = 'polite', atomic = 'false', timeout = 100, children = '' }: Props) {
  const [text, setText] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setText(children), timeout);
    return () => clearTimeout(timer);
  }, [children, timeout]);
  return (
    <span class="kx-live-region" aria-live={type} aria-atomic={atomic}>
      {text}
    </span>
  );
}
