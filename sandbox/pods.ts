import type { BasicOperation, MenuGroupTO, PodTO } from '../src/records/records.ts';
import type { Feature } from './feature.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

/** The groups of the menu, from top to bottom. */
const groups = [
  'Social',
  'Comunicação',
  'Conhecimento',
  'Pessoas',
  'Trabalho',
  'Convenção',
  'RH',
  'Empresa',
] as const;

/** A section of the app with an entry in the menu. */
export interface MenuEntry extends Pick<
  PodTO,
  'podType' | 'podTypeForMobile' | 'title' | 'about' | 'wikiId' | 'mobileNativeRender'
> {
  /** A class of the Font Awesome icon font. */
  icon: string;
  group: (typeof groups)[number];
  /** Pods with lower numbers come first in their group. Pods with the same number are sorted by title. */
  position?: number;
  /** The section also has a button in the bar at the bottom of the page. */
  favorite?: true;
  /** Only people with this permission see the menu entry. */
  permission?: BasicOperation;
  /** Returns whether the person sees the menu entry. People without the required `permission` never see it. */
  isVisibleTo?: (person: Person, world: World) => boolean;
  /** Counts unread items for the menu entry. By default, the section's unread notifications are counted. */
  countUnread?: (person: Person, world: World) => number;
}

const toMenuEntryTO = ({
  group: _group,
  position: _place,
  favorite: _favorite,
  permission: _right,
  isVisibleTo: _isFor,
  countUnread: _unread,
  icon,
  ...pod
}: MenuEntry): PodTO => ({
  mobileNativeRender: true,
  icon,
  type: { icon },
  ...pod,
});

const listSortedMenuEntries = (features: readonly Feature[]): MenuEntry[] =>
  features
    .flatMap(({ pods = [] }) => pods)
    .sort(
      (one, other) =>
        groups.indexOf(one.group) - groups.indexOf(other.group) ||
        (one.position ?? 50) - (other.position ?? 50) ||
        one.title.localeCompare(other.title, 'pt'),
    );

/** The id stays the same when menu entries are sorted differently. */
export const getMenuEntryId = (features: readonly Feature[], pod: MenuEntry): number =>
  features.flatMap(({ pods = [] }) => pods).indexOf(pod) + 1;

export const createMenu = (world: World, person: Person): MenuGroupTO[] => {
  const { features, company } = world;
  const pods = listSortedMenuEntries(features).filter(
    ({ permission, isVisibleTo }) =>
      (!permission || company.hasPermission(person, permission)) && (isVisibleTo?.(person, world) ?? true),
  );
  return groups
    .map((title) => ({
      title,
      podTOs: pods
        .filter(({ group }) => group === title)
        .map((pod) => ({ ...toMenuEntryTO(pod), id: getMenuEntryId(features, pod) })),
    }))
    .filter(({ podTOs }) => podTOs.length > 0);
};

export const listFavoriteMenuEntries = (features: readonly Feature[]): PodTO[] =>
  listSortedMenuEntries(features)
    .filter(({ favorite }) => favorite)
    .map(toMenuEntryTO);
