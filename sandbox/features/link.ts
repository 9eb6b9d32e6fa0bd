import type { LinkCategoryTO } from '../../src/pages/knowledge/records.ts';
import type { Feature } from '../feature.ts';

const link = (title: string, shortDescription: string, url: string) => ({ title, shortDescription, url });

export class Links {
  readonly categories: LinkCategoryTO[] = [
    {
      name: 'No dia a dia',
      linkTOs: [
        link(
          'Cardápio do Refeitório',
          'O que tem para o almoço desta semana',
          'https://refeitorio.example.com',
        ),
        link('Reserva de Salas', 'Salas de reunião da matriz e das unidades', 'https://salas.example.com'),
        link('Ônibus Fretado', 'Linhas, horários e mapa das paradas', 'https://fretado.example.com/linhas'),
      ],
    },
    {
      name: 'Benefícios',
      linkTOs: [
        link('Plano de Saúde', 'Rede credenciada, carteirinha e reembolso', 'https://saude.example.com'),
        link('Vale-refeição', 'Saldo e estabelecimentos', 'https://vale.example.com'),
      ],
    },
    { name: 'Projetos encerrados', linkTOs: [] },
    {
      name: 'Ferramentas',
      linkTOs: [
        link('Webmail', 'Seu e-mail em qualquer navegador', 'https://correio.example.com'),
        link('Universidade Serra Clara', 'Cursos em vídeo, com certificado', 'https://cursos.example.com'),
      ],
    },
  ];
}

export const feature: Feature = {
  calls: (api, world) => {
    api.get('/link/list/category', () => world.get(Links).categories);
  },
  pods: [
    {
      group: 'Conhecimento',
      place: 4,
      podType: 'link',
      podTypeForMobile: 'Links',
      title: 'Links Úteis',
      icon: 'fa-link',
    },
  ],
};
