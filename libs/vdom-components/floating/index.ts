export { Floating, type Point } from './floating.tsx';
export { Modal } from './modal.tsx';
