export { putFingerDown } from '../testing/finger.testing.ts';
export { clickAt, tapAt } from '../testing/mouse.testing.ts';
export { useTestPage } from '../testing/page.testing.ts';
