/** Defines all elements of the pack. */
import './input-password.ts';
import './input-text.ts';
import './text-area.ts';
import './progress-bar.ts';
import './progress-circle.ts';
import './avatar.ts';
import './button.ts';
import './rating-gauge.ts';
import './select-multiple.ts';
