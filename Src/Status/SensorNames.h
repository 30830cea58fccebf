/*
 * Pairs the number of a receiver with the name to show for it, as constant data that exists at
 * compile time. The numbers rise but leave gaps, so a number cannot serve as an index and has to
 * be searched for; 54, for instance, lies between 53 and 55 and has no entry. Names may repeat, as
 * "Geo++" does for 107 and 108, so a name does not lead back to one number.
 */
#pragma once

namespace FWK {

// The name is a narrow string literal: it lives as long as the program and must not be freed.
struct SensorNameT {
    int sensor;
    const char* name;
};

/** Receivers of reference stations, by the number that comes with the corrections. */
inline constexpr SensorNameT SENSOR_NAMES[] = {
    {1, "Oriole"},         {2, "Linnet"},          {3, "Thrush"},         {4, "Crake"},
    {5, "Warbler"},        {6, "Kinglet"},         {7, "Waxwing"},        {8, "Shrike"},
    {9, "Shrike+"},        {10, "Jacana"},         {11, "Coot"},          {12, "Wren"},
    {13, "Finch"},         {14, "Heron"},          {15, "Auk Classic"},   {16, "Auk Pro"},
    {17, "Bunting"},       {18, "Pipit"},          {19, "Auk Lite"},      {24, "Gannet"},
    {27, "Auk GG Pro"},    {28, "Heron GG"},       {30, "Finch GG"},      {38, "Heron+ GNSS"},
    {39, "Auk+ GNSS"},     {41, "Finch+ GNSS"},    {43, "Wren+"},         {44, "Finch+"},
    {45, "Heron+"},        {46, "Auk+"},           {47, "Bittern GNSS"},  {48, "Bittern GG"},
    {49, "Dipper"},        {50, "Tanager"},        {51, "Curlew"},        {52, "Whimbrel"},
    {53, "Avocet"},        {55, "Pochard"},        {56, "PochardC"},      {57, "SkuaC"},
    {58, "PochardCS"},     {59, "PochardCSC"},     {60, "Dunlin"},        {61, "Petrel"},
    {100, "Trimble"},      {101, "Topcon"},        {102, "Ashtech"},      {103, "Javad"},
    {104, "Magellan"},     {105, "NovAtel"},       {106, "Sokkia"},       {107, "Geo++"},
    {108, "Geo++"},        {109, "Javad Geo++"},   {110, "topcon Geo++"}, {111, "ashtech Geo++"},
    {112, "Talvex Geo++"}, {113, "Novatel Geo++"}, {114, "Sokkia Geo++"}, {115, "Trimble Geo++"},
    {116, "Javad Geo++"},  {118, "Navcom Geo++"},  {119, "ashtech Geo++"}};

}  // namespace FWK
