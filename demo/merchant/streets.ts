type House = [number: number, lat: number, lng: number]

/**
 * The streets around the merchant's restaurants by city, each straight from its lowest house number to its highest.
 * The last one of Montréal is out of every restaurant's reach.
 */
export const streets: Record<string, [name: string, from: House, to: House][]> = {
  'Montréal, QC': [
    ['Avenue du Mont-Royal Est', [100, 45.5243, -73.5872], [4800, 45.535, -73.574]],
    ['Rue Rachel Est', [100, 45.5177, -73.5813], [4300, 45.5445, -73.556]],
    ['Rue Saint-Denis', [3400, 45.5168, -73.567], [6700, 45.5372, -73.606]],
    ['Avenue Papineau', [3500, 45.5285, -73.561], [6200, 45.543, -73.5905]],
    ['Boulevard Saint-Laurent', [1900, 45.51, -73.565], [6600, 45.529, -73.603]],
    ['Avenue De Lorimier', [3600, 45.53, -73.558], [6000, 45.542, -73.586]],
    ['Rue Sherbrooke Est', [100, 45.5135, -73.57], [3800, 45.548, -73.5515]],
    ['Boulevard Newman', [6900, 45.4475, -73.608], [9500, 45.431, -73.647]],
  ],
  'Québec, QC': [
    ['Rue Saint-Joseph Est', [200, 46.8128, -71.2305], [900, 46.8162, -71.2215]],
    ['Rue Saint-Jean', [200, 46.8085, -71.2265], [1200, 46.8135, -71.211]],
    ['Boulevard Charest Est', [100, 46.8112, -71.2318], [900, 46.815, -71.2205]],
    ['Rue de la Couronne', [200, 46.8105, -71.2248], [800, 46.8178, -71.2288]],
  ],
  'Toronto, ON': [
    ['Queen Street West', [200, 43.6506, -79.388], [1600, 43.6402, -79.44]],
    ['Dundas Street West', [300, 43.6545, -79.389], [1700, 43.6495, -79.433]],
    ['Bathurst Street', [300, 43.6415, -79.402], [1300, 43.6685, -79.4125]],
    ['Ossington Avenue', [10, 43.6432, -79.4193], [800, 43.6625, -79.427]],
  ],
  'Vancouver, BC': [
    ['West 4th Avenue', [1500, 49.268, -123.139], [3700, 49.2684, -123.185]],
    ['West Broadway', [1200, 49.2635, -123.132], [3600, 49.2642, -123.184]],
    ['Arbutus Street', [1000, 49.2775, -123.1525], [3300, 49.256, -123.1528]],
  ],
  'Ottawa, ON': [
    ['York Street', [10, 45.428, -75.6945], [400, 45.432, -75.683]],
    ['Rideau Street', [50, 45.4262, -75.6925], [600, 45.431, -75.6775]],
    ['Bank Street', [50, 45.4215, -75.7015], [1100, 45.4, -75.687]],
  ],
  'Calgary, AB': [
    ['9 Avenue SE', [100, 51.0442, -114.062], [1500, 51.0405, -114.024]],
    ['17 Avenue SW', [100, 51.0378, -114.066], [1600, 51.0379, -114.096]],
  ],
}
