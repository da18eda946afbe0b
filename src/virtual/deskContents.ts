/** What the app has put on a device, for the desk to show. */
export type DeskContent = DeskRoute | DeskWorkout | DeskScreens | DeskSportMode | DeskApp;

export interface DeskRoute {
  kind: 'route';
  title: string;
  line: readonly { lat: number; lon: number }[];
}

export interface DeskWorkout {
  kind: 'workout';
  title: string;
  /** What each is, how long, and what to aim at. */
  steps: readonly string[];
}

/** In the order of the numbers that the devices give them. */
export const deskIntensities = ['work', 'recovery', 'warm-up', 'cool-down'] as const;

export interface DeskScreens {
  kind: 'screens';
  /** Whose numbers the fields have. */
  maker: 'bryton' | 'magene';
  screens: readonly (readonly number[])[];
}

export interface DeskSportMode {
  kind: 'sportMode';
  title: string;
  /** Its numbers in one line, or the sports that follow each other. */
  settings: string;
  /** The field types of each screen that the user made. */
  screens: readonly (readonly number[])[];
}

/** A program, or something else that a watch keeps under a name. */
export interface DeskApp {
  kind: 'app';
  title: string;
  about: string;
}
