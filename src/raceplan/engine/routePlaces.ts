import { categoryOf, groupOf, isForCyclists, type PlaceCategory } from './placeKinds.ts';
import { cleanName, headOf, isPlaceholderName, singular, titleCase } from './placeNames.ts';
import { findElements, localName, type XmlNode } from './xmlReader.ts';

/** Places along a route, read from the waypoints of a route service's export. */

export interface RoutePlace {
  /** NaN when the file has none. `kms` then says where on the route the place is. */
  lat: number;
  lon: number;
  name: string;
  cat: PlaceCategory;
  /** Distances along the route that the file states; often none. */
  kms: number[];
  sub: string;
  kind: string;
  group: string;
  /** Useful on a bike. */
  cyclist: boolean;
  hours: string;
}

/** What the rider uses the service's custom tag for. */
const CUSTOM_TAGS = {
  cemetery: { category: 'cemetery', label: 'Cemetery' },
  water: { category: 'water', label: 'Water' },
  food: { category: 'food', label: 'Food or drink' },
  other: { category: 'other', label: 'Custom place' },
} as const satisfies Record<string, { category: PlaceCategory; label: string }>;

type CustomTag = (typeof CUSTOM_TAGS)[keyof typeof CUSTOM_TAGS];

/** Empty for a file that can't be read. */
export function parsePitstopperGpx(text: string, customTag = 'cemetery'): RoutePlace[] {
  const tag = Object.hasOwn(CUSTOM_TAGS, customTag)
    ? CUSTOM_TAGS[customTag as keyof typeof CUSTOM_TAGS]
    : CUSTOM_TAGS.cemetery;
  let waypoints: XmlNode[];
  try {
    waypoints = findElements(text, 'wpt');
  } catch {
    return [];
  }
  return waypoints
    .map((node) => placeOf(node, tag))
    .filter(({ lat, lon, kms }) => kms.length || !Number.isNaN(lat + lon));
}

function placeOf(node: XmlNode, tag: CustomTag): RoutePlace {
  const field = (name: string) =>
    node.children.find((child) => localName(child.tag) === name)?.text.trim() ?? '';
  const comment = field('cmt');
  const description = field('desc');
  const sub = comment.split('.')[0]!.trim().toLowerCase();
  const { fullName, kind: given } = headOf(description);
  const isCustom = sub === 'generic' && given === 'POI';
  const kindText = isCustom ? tag.label : given;
  const kind = singular(kindText.split(/\s-\s(?:Outbound|Return|Pass)/)[0]!.trim());
  const own = cleanName(field('name'));
  const shown = fullName || (isCustom && /^(?:POI\d*)?$/.test(own) ? tag.label : own);
  const saysNothing = !fullName && kindText !== '' && sub !== 'generic' && isPlaceholderName(shown, kindText);
  return {
    lat: Number.parseFloat(node.attrs.lat ?? ''),
    lon: Number.parseFloat(node.attrs.lon ?? ''),
    name: (saysNothing ? kind : shown) || titleCase(sub),
    cat: isCustom ? tag.category : categoryOf(sub, kindText.toLowerCase(), field('sym')),
    kms: [...comment.matchAll(/at\s+(\d+(?:\.\d+)?)\s*km/g)].map(([, km]) => Number(km)),
    sub,
    kind,
    group: isCustom ? 'Custom tag' : groupOf(sub),
    cyclist: isForCyclists(sub, kind.toLowerCase()),
    hours: /Hours:\s*(.*?)(?:\.\s*(?:Website|Phone)|$)/.exec(description)?.[1]?.trim() ?? '',
  };
}
