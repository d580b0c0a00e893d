import type { Runtime } from 'vkcore';

/** Shows the names of buttons that only have an icon, when users point at them with a mouse. */
export function showIconTooltips(runtime: Runtime): void {
  document.addEventListener(
    'pointerover',
    ({ target, pointerType }) => {
      const button = target instanceof Element && pointerType === 'mouse' ? target.closest('button') : null;
      const icon = button?.querySelector('.vkm-icon');
      // Rows can also be buttons. Their texts are visible.
      if (!button?.ariaLabel || !icon || button.textContent.trim() !== icon.textContent.trim()) return;
      button.title = button.ariaLabel;
    },
    { signal: runtime.ended },
  );
}
