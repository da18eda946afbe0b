import { createRoot } from 'react-dom/client';
import { v3Dark, v3Light } from '../app/theme.tsx';
import { Desk } from './Desk.tsx';
import './desk.css';

// The desk wears the app's colours.
for (const [name, light] of Object.entries(v3Light)) {
  const dark = v3Dark[name as keyof typeof v3Dark];
  document.documentElement.style.setProperty(`--${name}`, `light-dark(${light}, ${dark})`);
}

createRoot(document.getElementById('desk')!).render(<Desk />);
