import type { MenuGroupTO, PodTO } from '../../src/shared/records.ts';

const pod = (
  podType: string,
  podTypeForMobile: string,
  title: string,
  icon: string,
  more: Partial<PodTO> = {},
): PodTO => ({
  podType,
  podTypeForMobile,
  title,
  icon,
  type: { icon },
  mobileNativeRender: true,
  ...more,
});

const nuvra = pod('nuvra', 'Nuvra', 'Timeline', 'fa-comments');
const workGroup = pod('workGroup', 'WorkGroup', 'Grupos de Trabalho', 'fa-users');
const directory = pod('directory', 'Directory', 'Colaboradores', 'fa-address-book');
const birthday = pod('birthday', 'Birthday', 'Aniversariantes', 'fa-birthday-cake');

export const menu: MenuGroupTO[] = [
  { title: 'Social', podTOs: [nuvra, workGroup] },
  {
    title: 'Pessoas',
    podTOs: [
      directory,
      birthday,
      pod('team', 'Team', 'Equipes', 'fa-sitemap'),
      pod('companyCatalog', 'CompanyCatalog', 'Empresas do Grupo', 'fa-building'),
    ],
  },
  {
    title: 'Empresa',
    podTOs: [
      pod('customLink', 'CustomLink', 'Portal de Benefícios', 'fa-heart', {
        about: 'https://beneficios.example.com',
      }),
    ],
  },
];

export const favoritePods: PodTO[] = [nuvra, workGroup, directory, birthday];
