import type { Navigation } from './navigation';

/**
 * Opens the screen that the address asks for, over the first pod: "/?screen=NuvraLikers&with={"id":34}".
 * With "&as=root" it takes the pod's place, and "dialog" and "popover" show it as such. For trying things with the
 * sandbox; the company's build does not have it.
 */
export async function preview(navigation: Navigation): Promise<void> {
  const query = new URLSearchParams(location.search);
  const name = query.get('screen') ?? '';
  if (!navigation.has(name)) return;
  const params = JSON.parse(query.get('with') ?? '{}') as Record<string, unknown>;
  switch (query.get('as')) {
    case 'root':
      await navigation.setRoot(name, params);
      break;
    case 'dialog':
      await navigation.openModal(name, params);
      break;
    case 'popover':
      await navigation.openPopover(name, params);
      break;
    default:
      await navigation.push(name, params);
  }
}
