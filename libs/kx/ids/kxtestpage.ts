export { putFingerDown } from '../testing/finger.testing.ts';
export { useTestPage } from '../testing/page.testing.ts';
