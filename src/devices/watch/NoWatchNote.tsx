import { Section } from '../../app/kit/Section.tsx';
import { either } from '../../base/language.ts';

/** On a screen that shows what a watch holds, while there is none; with `useArrivingWatch` it then fills by itself. */
export const NoWatchNote = () => (
  <Section
    icon="watch"
    title={either('No watch connected', 'Aucune montre connectée')}
    description={either(
      'Plug in your watch with its cable, or link it over Bluetooth on the start screen. What it holds then appears here.',
      'Branchez votre montre avec son câble, ou reliez-la en Bluetooth depuis l’écran d’accueil. Son contenu s’affichera ici.',
    )}
  />
);
