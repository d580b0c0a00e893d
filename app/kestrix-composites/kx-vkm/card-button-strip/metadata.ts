/*
 * Declares `items` as the only public property, and no events.
 */
import type { ElementMetadata } from 'kxs/kxcomposite';

export const metadata: ElementMetadata = { properties: { items: { type: 'Array' } } };
