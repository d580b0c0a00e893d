/*
 * Turns the web view's settings into values for its iframe, passing on only those found in two
 * fixed sets. An unknown referrer policy is replaced by a default, whereas unknown sandbox tokens
 * are dropped one by one.
 */
import type { WebViewConfig } from '../../sdk/settings.ts';

/**
 * Entries here and in `sandboxTokens` must be lower case, because `frameRules` lower-cases its
 * input before the lookup: 'Origin' is found as 'origin'.
 */
const referrerPolicies = new Set([
  'no-referrer',
  'no-referrer-when-downgrade',
  'origin',
  'origin-when-cross-origin',
  'same-origin',
  'strict-origin',
  'strict-origin-when-cross-origin',
  'unsafe-url',
]);

const sandboxTokens = new Set([
  'allow-downloads',
  'allow-downloads-without-user-activation',
  'allow-forms',
  'allow-modals',
  'allow-orientation-lock',
  'allow-pointer-lock',
  'allow-popups',
  'allow-popups-to-escape-sandbox',
  'allow-presentation',
  'allow-same-origin',
  'allow-scripts',
  'allow-storage-access-by-user-activation',
  'allow-top-navigation',
  'allow-top-navigation-by-user-activation',
]);

export interface FrameRules {
  readonly referrerPolicy: string;
  /** Empty for a frame without a sandbox. */
  readonly sandbox: readonly string[];
}

/** Returns the rules for a frame. Ignores values that browsers don't support. */
export function frameRules({ referrerPolicy = '', sandbox = [] }: WebViewConfig): FrameRules {
  const policy = referrerPolicy.toLowerCase();
  return {
    referrerPolicy: referrerPolicies.has(policy) ? policy : 'no-referrer-when-downgrade',
    sandbox: sandbox.map((token) => token.toLowerCase()).filter((token) => sandboxTokens.has(token)),
  };
}
