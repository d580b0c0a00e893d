export { Button2, type Button2Props } from '../controls/button/button2.tsx';
