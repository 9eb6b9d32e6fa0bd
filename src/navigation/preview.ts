import type { Navigation } from './navigation';

/**
 * Opens any page directly, to try it out with the sandbox: "/?screen=NuvraLikers&with={"id":34}". With "&as=root" the
 * page becomes the root page, with "&as=dialog" or "&as=popover" it opens as a dialog or popover. The company's build
 * leaves this file out.
 */
export async function openPageNamedInAddress(navigation: Navigation): Promise<void> {
  const query = new URLSearchParams(location.search);
  const name = query.get('screen') ?? '';
  if (!navigation.hasPage(name)) return;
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
