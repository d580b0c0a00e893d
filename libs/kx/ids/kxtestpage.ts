export { useTestPage } from '../testing/testPage.ts';
