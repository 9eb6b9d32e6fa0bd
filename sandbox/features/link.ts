import type { LinkCategoryTO } from '../../src/pages/knowledge/records.ts';
import type { Feature } from '../feature.ts';

const createCompanyLink = (title: string, shortDescription: string, url: string) => ({
  title,
  shortDescription,
  url,
});

export class LinkStore {
  readonly categories: LinkCategoryTO[] = [
    {
      name: 'No dia a dia',
      linkTOs: [
        createCompanyLink(
          'Cardápio do Refeitório',
          'O que tem para o almoço desta semana',
          'https://refeitorio.example.com',
        ),
        createCompanyLink(
          'Reserva de Salas',
          'Salas de reunião da matriz e das unidades',
          'https://salas.example.com',
        ),
        createCompanyLink(
          'Ônibus Fretado',
          'Linhas, horários e mapa das paradas',
          'https://fretado.example.com/linhas',
        ),
      ],
    },
    {
      name: 'Benefícios',
      linkTOs: [
        createCompanyLink(
          'Plano de Saúde',
          'Rede credenciada, carteirinha e reembolso',
          'https://saude.example.com',
        ),
        createCompanyLink('Vale-refeição', 'Saldo e estabelecimentos', 'https://vale.example.com'),
      ],
    },
    { name: 'Projetos encerrados', linkTOs: [] },
    {
      name: 'Ferramentas',
      linkTOs: [
        createCompanyLink('Webmail', 'Seu e-mail em qualquer navegador', 'https://correio.example.com'),
        createCompanyLink(
          'Universidade Serra Clara',
          'Cursos em vídeo, com certificado',
          'https://cursos.example.com',
        ),
      ],
    },
  ];
}

export const feature: Feature = {
  calls: (api, world) => {
    api.get('/link/list/category', () => world.get(LinkStore).categories);
  },
  pods: [
    {
      group: 'Conhecimento',
      position: 4,
      podType: 'link',
      podTypeForMobile: 'Links',
      title: 'Links Úteis',
      icon: 'fa-link',
    },
  ],
};
