import { Words } from './Words.tsx';

/** Says what is wrong with the input above it. Shows nothing if all is well. */
export const Problem = ({ text }: { text: string | null }) =>
  text ? (
    <Words tone="alert" live>
      {text}
    </Words>
  ) : null;
