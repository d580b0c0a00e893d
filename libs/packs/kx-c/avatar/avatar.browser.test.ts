/*
 * Renders an avatar with several combinations of properties and checks which drawing wins, as well
 * as the frame around it. In these cases the image appears if there is no icon class; with one,
 * initials win over the icon, and the icon over the image.
 */
import 'kx-c/avatar';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';

const page = useTestPage();
const src = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';

it.each([
  [{ src, initials: 'AB' }, 'kx-avatar-image', ''],
  [{ src, initials: 'AB', iconClass: 'one two' }, 'kx-avatar-initials', 'AB'],
  [{ src, iconClass: 'one two' }, 'kx-avatar-icon', '<span class="one two"></span>'],
  [{ src: '', initials: null }, 'kx-avatar-icon', ''],
])('an avatar shows either an image, initials or an icon: %j', async (properties, looks, content) => {
  await page.show('<kx-c-avatar aria-label="Ann Bell"></kx-c-avatar>', { ...properties, shape: 'circle' });
  const frame = page.find('.kx-avatar-frame');
  // Only the shape is set above, so "neutral" and "md" are the declared defaults.
  expect(frame.className).toBe('kx-avatar-frame kx-c-avatar-bg-neutral kx-c-avatar-md kx-avatar-circle');
  expect([frame.role, frame.ariaLabel]).toEqual(['img', 'Ann Bell']);
  const drawing = page.find('.kx-avatar');
  expect([drawing.classList.contains(looks), drawing.innerHTML]).toEqual([true, content]);
});
