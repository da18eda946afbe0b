/** The pictograms that `Icon` draws. */
export type IconName =
  | 'sync'
  | 'satellite'
  | 'route'
  | 'poi'
  | 'backup'
  | 'settings'
  | 'list'
  | 'link'
  | 'bluetooth'
  | 'coach'
  | 'weight'
  | 'health'
  | 'glimra'
  | 'map'
  | 'chart'
  | 'apps'
  | 'activity'
  | 'calendar'
  | 'windsurf'
  | 'cycling'
  | 'running'
  | 'walking'
  | 'play'
  | 'pause'
  | 'download'
  | 'upload'
  | 'skipBack'
  | 'skipForward'
  | 'key'
  | 'person'
  | 'delete'
  | 'check'
  | 'info'
  | 'battery'
  | 'warning'
  | 'home'
  | 'watch'
  | 'etrex'
  | 'bryton'
  | 'magene'
  | 'sun'
  | 'moon'
  | 'auto'
  | 'chevronLeft'
  | 'chevronRight';

interface IconProps {
  name: IconName;
  size?: number;
  color?: string;
}

export function Icon(_: IconProps) {
  return null;
}
