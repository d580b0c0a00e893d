export { Button } from '../button/button.tsx';
